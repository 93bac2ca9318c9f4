/*
 * Lays out the people of a call as tiles and draws each tile: camera or glowing avatar, name, weak
 * connection, volume, muted microphone and a ring while speaking. `Grid` picks between a scrolling
 * list and a layout that divides the available space, and both hand every person to the memoized
 * `CallGridTile`. The tile gets its call data through props, while the volume and the mirror
 * setting come from shared cells read by hooks. `Stage` reuses `Camera`, `shownName` and
 * `PeopleProps`, so a change to them shows in both layouts.
 */
import { memo, useId } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { TrackView } from '../../platform/calls/TrackView';
import { Defs, RadialGradient, Rect, Stop, Svg } from '../../platform/views/svg';
import { nickColor } from '../../text/nickColor';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { styles, useStyles } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import type { CallTile } from '../callState';
import { volumeText } from '../devices';
import { GAP } from '../layout';
import { openPersonVolume, shownPrefs, useTileVolume } from '../services/callSheets';
import { useIsFrontCamera } from '../services/useIsFrontCamera';
import { CALL } from './palette';

/** So many tiles fit without scrolling. */
const FITTING = 6;
/**
 * Used both for the height of a listed cell and for `getItemLayout`, which must agree or the list
 * would place its rows wrongly. The cell's padding takes `GAP / 2` above and below, which leaves a
 * tile 180 high.
 */
const ROW_HEIGHT = 180 + GAP;

/**
 * Also the props of `Stage`, so either layout can be given the same people.
 */
export interface PeopleProps {
  /**
   * Shown in this order, and each id must occur once because it serves as the key.
   */
  tiles: CallTile[];
  /** The symbol of a person's role, such as `@`. */
  symbolOf(id: string): string;
}

/** Everybody, in tiles of the same size. Keyed by person: when somebody joins or leaves, the other videos run on. */
export function Grid({ tiles, symbolOf }: PeopleProps) {
  const s = useStyles(makeStyles);
  // Only a long list is virtualized. With two columns, `getItemLayout` counts rows and not people:
  // tiles 4 and 5 are row 2, which starts at `2 * ROW_HEIGHT`. A `windowSize` of 3 keeps about one
  // screen above and one below mounted, so video views further away are taken down.
  if (tiles.length > FITTING) {
    return (
      <FlatList
        data={tiles}
        numColumns={2}
        keyExtractor={({ id }) => id}
        getItemLayout={(_, index) => ({ index, length: ROW_HEIGHT, offset: index * ROW_HEIGHT })}
        initialNumToRender={4}
        windowSize={3}
        style={s.list}
        renderItem={({ item }) => (
          <View style={[s.cell, s.listed]}>
            <CallGridTile tile={item} symbol={symbolOf(item.id)} />
          </View>
        )}
      />
    );
  }
  // One or two people get the full width, one above the other; from three on there are two
  // columns.
  const columns = tiles.length > 2 ? 2 : 1;
  // Five tiles make 2 columns and `ceil(5 / 2)` = 3 rows, so each cell is 50% wide and a third
  // high, and the last row has one empty place. The percentages count the cell's padding in, so
  // the cells add up to the full area without wrapping early.
  const size = { width: `${100 / columns}%`, height: `${100 / Math.ceil(tiles.length / columns)}%` } as const;
  return (
    <View style={s.list}>
      <View style={s.grid}>
        {tiles.map((tile) => (
          <View key={tile.id} style={[s.cell, size]}>
            <CallGridTile tile={tile} symbol={symbolOf(tile.id)} />
          </View>
        ))}
      </View>
    </View>
  );
}

export const shownName = ({ isLocal, name }: CallTile, symbol: string, between = ' '): string =>
  isLocal ? 'Você' : [symbol, name].filter(Boolean).join(between);

/** A person's camera. The user's own is mirrored, unless they switched that off. */
export function Camera({ tile: { camera, isLocal } }: { tile: CallTile }) {
  // Mirroring counts as on until the preferences hold a value for it.
  const { mirror = true } = useCell(shownPrefs);
  // Hooks can't be skipped, so for other people it runs with `undefined` instead of their track.
  const isFront = useIsFrontCamera(isLocal ? camera : undefined);
  // All three conditions must hold for mirroring: the user's own picture, the preference and the
  // front camera. A back camera is shown as it films, so that text in it stays readable.
  return camera && <TrackView track={camera} fit="cover" mirror={isLocal && mirror && isFront} />;
}

/**
 * Renders again when the `tile` object or the symbol changes, or when one of its own hooks reports
 * something. The symbol comes as a string, not as the `symbolOf` function, so that a new function
 * from the parent doesn't defeat `memo`. A tile that was changed in place would keep its old look.
 */
const CallGridTile = memo(({ tile, symbol }: { tile: CallTile; symbol: string }) => {
  const s = useStyles(makeStyles);
  const { id, name, isLocal, speaking, micOn, camera, quality } = tile;
  const volume = useTileVolume(id);
  // Only a volume that differs from 100% is worth showing, and the user has none for themselves.
  const hasVolume = !isLocal && volume !== 1;
  const isWeak = !isLocal && (quality === 'poor' || quality === 'lost');
  // One spoken sentence for the whole tile; entries that don't apply are `false` and get filtered
  // out. It has to carry whatever the small texts and the badge show, since the tile is a single
  // accessible element.
  const label = [
    shownName(tile, symbol),
    !micOn && 'microfone desligado',
    speaking && 'falando',
    isWeak && 'conexão fraca',
    hasVolume && `volume ${volumeText(volume)}`,
  ];
  // The user's own tile opens nothing, so it is a plain `View` with the role of an image, and
  // `acts` is spread only into the pressable ones.
  const Box = isLocal ? View : Pressable;
  const acts = { accessibilityHint: 'Abre o volume desta pessoa', onPress: () => openPersonVolume(id, name) };
  return (
    <Box
      accessible
      role={isLocal ? 'img' : 'button'}
      aria-label={label.filter(Boolean).join(', ')}
      {...(!isLocal && acts)}
      style={s.tile}
    >
      {camera ? <Camera tile={tile} /> : <Glow id={id} name={name} />}
      <View style={s.foot}>
        <Text numberOfLines={1} style={[s.words, s.name]}>
          {shownName(tile, symbol)}
        </Text>
        {isWeak && <Text style={[s.words, s.weak]}>conexão fraca</Text>}
        {(hasVolume || !micOn) && (
          <View style={s.sound}>
            {hasVolume && <Text style={s.words}>{volume ? volumeText(volume) : 'mudo para você'}</Text>}
            {!micOn && <MicOffBadge />}
          </View>
        )}
      </View>
      {speaking && <View style={s.ring} />}
    </Box>
  );
});

/**
 * Stands in for the camera picture. The colour is derived from the id, so it stays the same when
 * the name changes.
 */
function Glow({ id, name }: { id: string; name: string }) {
  const s = useStyles(makeStyles);
  // On the web an SVG id is looked up in the whole page, so each tile needs its own. `useId` may
  // return characters that don't belong in `url(#…)`, hence only word characters are kept.
  const gradient = `glow${useId().replace(/\W/g, '')}`;
  return (
    <View style={s.glow}>
      {/* A radial gradient, drawn on a fixed view box that is stretched to the tile. */}
      <Svg aria-hidden width="100%" height="100%" viewBox="0 0 80 91" preserveAspectRatio="none" style={s.fill}>
        <Defs>
          <RadialGradient id={gradient} cx={40} cy={32} r={64} gradientUnits="userSpaceOnUse">
            <Stop offset={0} stopColor={nickColor(id)} stopOpacity={0.47} />
            <Stop offset={0.7} stopColor={nickColor(id)} stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Rect width={80} height={91} fill={`url(#${gradient})`} />
      </Svg>
      <Avatar id={id} name={name} size={56} />
    </View>
  );
}

function MicOffBadge() {
  const s = useStyles(makeStyles);
  return (
    <View role="img" aria-label="microfone desligado" style={s.micOff}>
      <Icon n="micOff" s={13} />
    </View>
  );
}

/**
 * `grid` fills `list` absolutely, which gives the percentage heights of the cells a definite size
 * to refer to. `tile` clips its content to the round corners, and `ring` repeats that radius
 * because it is laid over the tile as its last child.
 */
const makeStyles = styles((t) => ({
  list: { flex: 1, marginHorizontal: GAP },
  fill: StyleSheet.absoluteFill,
  grid: { ...StyleSheet.absoluteFill, flexDirection: 'row', flexWrap: 'wrap' },
  cell: { padding: GAP / 2 },
  listed: { width: '50%', height: ROW_HEIGHT },
  tile: { flex: 1, justifyContent: 'flex-end', borderRadius: 18, backgroundColor: CALL.tile, overflow: 'hidden' },
  glow: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    paddingBottom: 20,
    backgroundColor: CALL.glow,
  },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 4, padding: 8 },
  sound: { flexDirection: 'row', alignItems: 'center', gap: 4, marginLeft: 'auto' },
  words: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 10,
    fontFamily: t.font,
    fontSize: 11,
    writingDirection: 'ltr',
    color: '#fff',
    backgroundColor: CALL.shade,
  },
  name: { maxWidth: '78%', fontSize: 13, fontWeight: '600' },
  weak: { color: CALL.weak },
  micOff: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 22,
    height: 22,
    borderRadius: 11,
    backgroundColor: CALL.live,
  },
  ring: { ...StyleSheet.absoluteFill, borderWidth: 3, borderColor: CALL.speaking, borderRadius: 18 },
}));
