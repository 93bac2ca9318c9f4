/*
 * Draws a horizontal strip of round tiles, one for the main call if anyone is in it and one for
 * each voice session. Everything comes in through props, and a press goes straight to
 * `voices.open`. A tile without a `name` means the main call all the way through, in its label, in
 * `isIn` and in `open`.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { CallPerson } from '../../../api/calls';
import { counted } from '../../../base/strings';
import type { VoiceActions } from '../../../calls/services/useRoomCall';
import { Circle, Defs, LinearGradient, Stop, Svg } from '../../../platform/views/svg';
import { Avatar } from '../../../ui/Avatar';
import { Count } from '../../../ui/Count';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { VoiceSessionInfo } from '../../activity';

interface Props {
  sessions: VoiceSessionInfo[];
  /** How many are in the main call. */
  people: number;
  voices: VoiceActions;
}

/** The running voice sessions of a channel, under its header. */
export function VoiceStrip({ sessions, people, voices }: Props) {
  const s = useStyles(makeStyles);
  // Renders nothing, not even the bottom border, when all is quiet. The check has to stay below
  // the hook, as hooks must run in the same order on every render.
  if (!people && !sessions.length) return null;
  // Place 0 is kept for the main call even when it has no tile, so sessions count from 1 and their
  // places don't shift as the call comes and goes. Sessions are keyed by name, which must
  // therefore be unique within the channel.
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} style={s.strip} contentContainerStyle={s.tiles}>
      {people > 0 && <Tile place={0} count={people} voices={voices} />}
      {sessions.map(({ name, participants }, place) => (
        <Tile
          key={name}
          place={place + 1}
          name={name}
          count={participants.length}
          face={participants[0]}
          voices={voices}
        />
      ))}
    </ScrollView>
  );
}

interface TileProps extends Pick<Props, 'voices'> {
  place: number;
  /** The main call has none. */
  name?: string;
  count: number;
  face?: CallPerson;
}

function Tile({ place, name, count, face, voices }: TileProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const label = name ?? 'Chamada';
  const isMine = voices.isIn(name);
  // The face already stands for one person. A session of 4 shows a face and `+3`, and a session of
  // 1 shows no chip. The main call is given no face, so 4 people there show as a plain `4`.
  const others = face ? count - 1 : count;
  // Gradients are referenced by id, and where SVG ends up in a web page ids are shared by the
  // whole document, so each tile needs its own.
  const ring = `vs-ring-${place}`;
  // A stroke is centred on its path: radius 28.75 plus half of 2.5 is 30, which just fits the 60
  // box. Its inner edge at 27.5 leaves 2.5 around the avatar, whose radius is 25. The user's own
  // voice gets a plain colour in place of the gradient.
  return (
    <Pressable
      role="button"
      aria-label={isMine ? `Abrir a voz ${label}` : `Entrar na voz ${label}, ao vivo, ${counted(count, 'pessoa')}`}
      onPress={() => voices.open(name)}
      style={s.tile}
    >
      <View style={s.ring}>
        <Svg width={60} height={60} style={s.behind} aria-hidden>
          <Defs>
            <LinearGradient id={ring} x1="0" y1="1" x2="1" y2="0">
              <Stop offset="0" stopColor={t.de} />
              <Stop offset="1" stopColor={t.wa} />
            </LinearGradient>
          </Defs>
          <Circle cx={30} cy={30} r={28.75} fill="none" strokeWidth={2.5} stroke={isMine ? t.ok : `url(#${ring})`} />
        </Svg>
        {face ? (
          <Avatar {...face} size={50} />
        ) : (
          <View style={s.disc}>
            <Icon n="volume" c={t.ok} />
          </View>
        )}
        <View style={s.others}>{others > 0 && <Count label={`${face ? '+' : ''}${others}`} color={t.fg} />}</View>
        <View style={s.tag}>
          <Count label={isMine ? 'VOCÊ' : 'AO VIVO'} color={isMine ? t.ok : t.de} />
        </View>
      </View>
      <Text numberOfLines={1} style={[s.label, isMine && s.mine]}>
        {label}
      </Text>
    </Pressable>
  );
}

/**
 * `flexGrow: 0` and `flexShrink: 0` undo a `ScrollView`'s default of filling and yielding height,
 * so the strip stays as tall as its tiles. `tag` is as wide as the tile, not the ring, to give its
 * wording room.
 */
const makeStyles = styles((t) => {
  const centred = { alignItems: 'center', justifyContent: 'center' } as const;
  return {
    strip: { flexGrow: 0, flexShrink: 0, borderBottomWidth: 1, borderBottomColor: t.bd, backgroundColor: t.sb },
    tiles: { gap: 6, paddingHorizontal: 10, paddingVertical: 8 },
    tile: { alignItems: 'center', gap: 8, width: 72, borderRadius: t.radiusSm },
    ring: { ...centred, width: 60, height: 60 },
    behind: { position: 'absolute' },
    disc: { ...centred, width: 50, height: 50, borderRadius: 25, backgroundColor: t.sec },
    others: { position: 'absolute', top: -2, right: -4 },
    tag: { position: 'absolute', bottom: -6, alignItems: 'center', width: 72 },
    label: { fontFamily: t.font, fontSize: 11.5, color: t.mf },
    mine: { fontWeight: '700', color: t.fg },
  };
});
