/*
 * Shows one shared screen large, with a strip of thumbnails beneath it. The presenter is worked
 * out anew in each render from the tiles and the user's last choice, so nothing has to be reset
 * when somebody stops sharing. The strip measures its own width, and `thumbsShown` turns that into
 * the number of thumbnails; the remaining people become a count. Pressing the thumbnail of another
 * person who shares makes their screen the large one.
 */
import { memo, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { counted } from '../../base/strings';
import { TrackView } from '../../platform/calls/TrackView';
import { Avatar } from '../../ui/Avatar';
import { styles, useStyles } from '../../ui/theme';
import type { CallTile } from '../callState';
import { GAP, MORE_WIDTH, STRIP_MARGIN, THUMB, thumbsShown } from '../layout';
import { Camera, type PeopleProps, shownName } from './Grid';
import { CALL } from './palette';

/** A shared screen, with everybody as thumbnails beneath it. */
export function Stage({ tiles, symbolOf }: PeopleProps) {
  const s = useStyles(makeStyles);
  // The id of the person whose screen was picked, not the tile, because tiles are replaced as the
  // call goes on.
  const [chosen, choose] = useState<string>();
  // Stays 0 until the strip has been laid out for the first time.
  const [width, setWidth] = useState(0);
  const sharers = tiles.filter(({ screen }) => screen);
  // Falls back to the first person sharing when nobody was chosen or the chosen one has stopped.
  // The choice is kept, so their screen returns if they share again.
  const presenter = sharers.find(({ id }) => id === chosen) ?? sharers[0];
  // Nobody shares. The return stands after the hooks, so their order stays the same.
  if (!presenter?.screen) return null;
  const who = presenter.isLocal ? 'você' : presenter.name;
  const shown = thumbsShown(width, tiles.length);
  // With `shown` at 0, as before the first layout, this is 0 as well, so no "+9" flashes up for
  // nine people. Once 5 of 9 fit, it is 4.
  const more = shown && tiles.length - shown;
  return (
    <View style={s.stage}>
      <View style={s.head}>
        <Text style={s.live}>AO VIVO</Text>
        <Text numberOfLines={1} style={s.title}>
          Tela de {who}
        </Text>
      </View>
      <View style={s.screen}>
        <TrackView track={presenter.screen} fit="contain" />
        <View style={s.presenter}>
          <Avatar id={presenter.id} name={presenter.name} size={18} />
          <Text numberOfLines={1} style={s.small}>
            {who} apresentando
          </Text>
        </View>
      </View>
      <View style={s.strip} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
        {tiles.slice(0, shown).map((tile) => (
          <Thumb
            key={tile.id}
            tile={tile}
            symbol={symbolOf(tile.id)}
            onChoose={tile.screen && tile !== presenter ? choose : undefined}
          />
        ))}
        {more > 0 && (
          <View accessible role="img" aria-label={`mais ${counted(more, 'pessoa')}`} style={[s.thumb, s.more]}>
            <Text style={s.title}>+{more}</Text>
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * `onChoose` is either the state setter, which keeps its identity, or `undefined`, so `memo` isn't
 * defeated by a new function in each render. Without it the thumbnail is an image: out of the tab
 * order, and a press does nothing. That is the case for people who share no screen and for the
 * presenter, whose screen is already the large one.
 */
const Thumb = memo(({ tile, symbol, onChoose }: { tile: CallTile; symbol: string; onChoose?(id: string): void }) => {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role={onChoose ? 'button' : 'img'}
      aria-label={onChoose ? `Ver a tela de ${tile.name}` : shownName(tile, symbol)}
      tabIndex={onChoose ? 0 : -1}
      onPress={() => onChoose?.(tile.id)}
      style={s.thumb}
    >
      {tile.camera ? <Camera tile={tile} /> : <Avatar id={tile.id} name={tile.name} size={34} />}
      <Text numberOfLines={1} style={[s.small, s.name]}>
        {shownName(tile, symbol, '')}
      </Text>
      {tile.speaking && <View style={s.ring} />}
    </Pressable>
  );
});

/**
 * Styles that follow a spread win over it, so `title` replaces the white of `font`. In the same
 * way `more` is applied after `thumb` and replaces only its width.
 */
const makeStyles = styles((t) => {
  // `as const` keeps values such as `'ltr'` literal; as plain strings they wouldn't fit the style
  // types.
  const font = { fontFamily: t.font, writingDirection: 'ltr', color: '#fff' } as const;
  const row = { flexDirection: 'row', alignItems: 'center' } as const;
  // The strip is as high as one thumbnail. `name` lies 4 from the left edge, and its greatest
  // width of `THUMB - 8` leaves 4 on the right too.
  return {
    stage: { flex: 1, gap: GAP },
    head: { ...row, gap: GAP, marginHorizontal: STRIP_MARGIN },
    live: {
      ...font,
      paddingHorizontal: 6,
      paddingVertical: 2,
      borderRadius: 5,
      fontSize: 11,
      fontWeight: '700',
      backgroundColor: CALL.live,
    },
    title: { ...font, flexShrink: 1, fontSize: 14, fontWeight: '600', color: CALL.text },
    screen: { flex: 1, marginHorizontal: STRIP_MARGIN, borderRadius: 14, backgroundColor: '#000', overflow: 'hidden' },
    presenter: {
      ...row,
      position: 'absolute',
      right: 8,
      bottom: 8,
      gap: 6,
      maxWidth: '80%',
      padding: 4,
      paddingRight: 10,
      borderRadius: 99,
      backgroundColor: CALL.shade,
    },
    small: { ...font, flexShrink: 1, fontSize: 11 },
    strip: { ...row, gap: GAP, height: THUMB, paddingHorizontal: STRIP_MARGIN },
    thumb: {
      alignItems: 'center',
      justifyContent: 'center',
      width: THUMB,
      height: THUMB,
      borderRadius: 14,
      backgroundColor: CALL.tile,
      overflow: 'hidden',
    },
    more: { width: MORE_WIDTH },
    name: {
      position: 'absolute',
      left: 4,
      bottom: 4,
      maxWidth: THUMB - 8,
      paddingHorizontal: 4,
      borderRadius: 6,
      backgroundColor: CALL.shade,
    },
    ring: { ...StyleSheet.absoluteFill, borderWidth: 2.5, borderColor: CALL.speaking, borderRadius: 14 },
  };
});
