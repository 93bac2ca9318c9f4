/*
 * Draws the made-up channel, voice, forum, event and poll cards that decorate the sign-in page.
 * `CardDesign` picks an entry of `DESIGNS` by its index and puts the content in a common frame.
 * The entries are composed from the small pieces below them, mostly lines made with `Row`, `Head`
 * or `Kind`. Everything is fixed sample content: nothing is fetched, kept in state or pressable.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { DISPLAY, INTER_NATIVE, MONO } from '../../../themes/themeTokens';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';

/** One of the sample cards of the sign-in page. */
export function CardDesign({ design }: { design: number }) {
  // The index must exist in `DESIGNS`, from 0 to 9: any other throws here, as the `!` only quiets
  // the compiler. The entry is called as a plain function, not mounted as a component, so it must
  // not use hooks: their order would change with the design.
  return <View style={s.card}>{DESIGNS[design]!()}</View>;
}

/**
 * The position in this list is the card's number, which callers pass in, so removing an entry
 * shifts those after it and lowers the highest valid index. As functions, they build only the card
 * that is shown. Where a list inside a card uses its values as keys, such as the bar levels or the
 * dot opacities, these must stay distinct.
 */
const DESIGNS: (() => ReactNode)[] = [
  () => (
    <>
      <Head badge="#c2553f" title="gamers-br" note="agora" />
      <Row>
        <Face letter="L" color="#8a5cc4" />
        <View style={s.grow}>
          <Text style={s.bold}>luma</Text>
          <Text style={s.text}>alguém pra ranked agora?</Text>
        </View>
      </Row>
    </>
  ),
  () => (
    <>
      <Row>
        <View style={s.live} />
        <Text style={[s.overline, { color: '#6fd0a8' }]}>VOZ AO VIVO</Text>
      </Row>
      <Head badge="#4d79c7" title="lofi-lounge" />
      <Row>
        <Faces
          people={[
            ['R', '#c2553f'],
            ['B', '#2f9e6a'],
            ['M', '#b27411'],
            ['J', '#8a5cc4'],
          ]}
        />
        <View style={s.bars}>
          {[0.6, 1, 0.45, 0.8, 0.55].map((level) => (
            <View key={level} style={[s.bar, { height: 16 * level }]} />
          ))}
        </View>
      </Row>
    </>
  ),
  () => (
    <>
      <Head badge="#2f9e6a" title="clube-do-codigo" />
      <Row>
        <Face letter="T" color="#4d79c7" />
        <View style={s.grow}>
          <Text style={s.bold}>tiago.dev</Text>
          <Text style={s.text}>
            live de código em <Text style={s.bold}>5 min</Text>, cola aí
          </Text>
        </View>
      </Row>
      <Row>
        <Pill icon="heart" label="12" />
        <Pill label="3 respostas" />
      </Row>
    </>
  ),
  () => (
    <Row>
      <Face letter="N" color="#b27411" />
      <Text style={[s.text, s.grow]}>
        <Text style={s.bold}>nina</Text> está digitando
      </Text>
      {[0.3, 1, 0.5].map((opacity) => (
        <View key={opacity} style={[s.dot, { opacity }]} />
      ))}
    </Row>
  ),
  () => (
    <>
      <Head badge="#6b6560" title="xadrez-brasil" />
      <Text style={s.code}>1. e4 e5 2. Cf3 Cc6 3. Bb5 …</Text>
    </>
  ),
  () => (
    <>
      <Kind icon="forum" label="FÓRUM" note="#clube-do-codigo" />
      <Text style={s.bold}>Qual editor vocês usam em 2026?</Text>
      <Text style={s.note}>28 respostas · última há 2 min</Text>
    </>
  ),
  () => (
    <>
      <Kind icon="calendar" label="EVENTO" />
      <Text style={s.bold}>Live: do zero ao primeiro jogo</Text>
      <Row>
        <Pill label="hoje 20h" />
        <Text style={s.code}>faltam 02:14:08</Text>
      </Row>
    </>
  ),
  () => (
    <>
      <Kind icon="video" label="VÍDEO" note="3 pessoas" />
      <Row>
        {(
          [
            ['A', '#8a5cc4', '#332b3d'],
            ['D', '#2f9e6a', '#26352e'],
            ['C', '#c2553f', '#3b2b27'],
          ] as const
        ).map(([letter, color, tile]) => (
          <View key={letter} style={[s.tile, { backgroundColor: tile }]}>
            <Face letter={letter} color={color} size={26} />
          </View>
        ))}
      </Row>
    </>
  ),
  () => (
    <>
      <Row>
        <Text style={s.text}>⏰</Text>
        <Text style={[s.bold, s.grow]}>Lembrete</Text>
        <Pill label="app" />
      </Row>
      <Text style={s.text}>Revisar o PR do bot às 18h</Text>
      <Row>
        <Pill label="Feito" />
        <Pill label="Adiar 10 min" />
      </Row>
    </>
  ),
  () => (
    <>
      <Head badge="#b23a6b" title="role-sp" note="enquete" />
      <Text style={s.bold}>Pizza ou hambúrguer?</Text>
      <Option label="Pizza" share={64} />
      <Option label="Hambúrguer" share={36} />
    </>
  ),
];

/**
 * Its gap of 8 also applies between items that come from a list, which `Faces` and the typing dots
 * offset with negative margins.
 */
const Row = ({ children }: { children: ReactNode }) => <View style={s.row}>{children}</View>;

/**
 * The title takes all the free width, which pushes the note to the right edge, and is cut to one
 * line when it is too long.
 */
function Head({ badge, title, note }: { badge: string; title: string; note?: string }) {
  return (
    <Row>
      <Badge color={badge} />
      <Text style={[s.channel, s.grow]} numberOfLines={1}>
        {title}
      </Text>
      {note && <Text style={s.note}>{note}</Text>}
    </Row>
  );
}

/**
 * The label grows while the note may shrink, so a long channel name is cut short instead of
 * running out of the card.
 */
function Kind({ icon, label, note }: { icon: IconName; label: string; note?: string }) {
  return (
    <Row>
      <Icon n={icon} s={14} c="#ffc800" />
      <Text style={[s.overline, s.grow]}>{label}</Text>
      {note && (
        <Text style={[s.note, s.shrink]} numberOfLines={1}>
          {note}
        </Text>
      )}
    </Row>
  );
}

/**
 * A fixed 18 by 18 square, so titles start at the same place in each card that has one.
 */
function Badge({ color }: { color: string }) {
  return (
    <View style={[s.badge, { backgroundColor: color }]}>
      <Text style={s.hash}>#</Text>
    </View>
  );
}

/**
 * The letter scales with the circle: size 28 gives 28 × 0.38 = 10.64, rounded to 11, and size 22
 * gives 8.
 */
function Face({ letter, color, size = 28 }: { letter: string; color: string; size?: number }) {
  return (
    <View style={[s.face, { width: size, height: size, backgroundColor: color }]}>
      <Text style={[s.letter, { fontSize: Math.round(size * 0.38) }]}>{letter}</Text>
    </View>
  );
}

/**
 * Returns a bare list, so the rings are direct children of the surrounding `Row` and get its gap.
 * A ring is 22 + 2 × 2 = 26 wide; the gap of 8 and the margin of -16 make it cover 8 of the one
 * before. The first ring has no margin, or it would stick out on the left. Letters are the keys,
 * so they may not repeat.
 */
const Faces = ({ people }: { people: [letter: string, color: string][] }) =>
  people.map(([letter, color], place) => (
    <View key={letter} style={[s.ring, place > 0 && { marginLeft: -16 }]}>
      <Face letter={letter} color={color} size={22} />
    </View>
  ));

/**
 * The icon has one colour for both line and fill, which makes it solid.
 */
function Pill({ icon, label }: { icon?: IconName; label: string }) {
  return (
    <View style={s.pill}>
      {icon && <Icon n={icon} s={12} c="#ff7d80" fill="#ff7d80" />}
      <Text style={s.pillText}>{label}</Text>
    </View>
  );
}

/**
 * `share` is a percentage from 0 to 100, used both as the bar's width and as the figure. Nothing
 * adds the options up, so the shares of a poll must be chosen to make 100, such as 64 and 36. The
 * bar comes first and is positioned absolutely, so the texts lie on top of it and keep their own
 * layout.
 */
function Option({ label, share }: { label: string; share: number }) {
  return (
    <View style={s.option}>
      <View style={[s.share, { width: `${share}%` }]} />
      <Text style={[s.text, s.grow]}>{label}</Text>
      <Text style={s.bold}>{share}%</Text>
    </View>
  );
}

const LIGHT = '#f2efec';

/**
 * Built once, with fixed colours instead of the theme's, so the cards stay dark whichever theme is
 * on. In eight-digit colours the last two digits are the opacity. `option` hides its overflow so
 * that the bar follows the rounded corners, and `dot` takes 4 off the row's gap of 8.
 */
const s = StyleSheet.create({
  card: {
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderColor: '#ffffff24',
    borderRadius: 16,
    backgroundColor: '#2c2927f5',
    boxShadow: '0 12px 28px #00000059',
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grow: { flex: 1 },
  shrink: { flexShrink: 1 },
  text: { fontFamily: INTER_NATIVE, fontSize: 12.5, lineHeight: 17, color: '#dcd6d0' },
  bold: { fontFamily: DISPLAY, fontSize: 12.5, lineHeight: 17, color: LIGHT },
  note: { fontFamily: INTER_NATIVE, fontSize: 11, color: '#b9b2ab' },
  channel: { fontFamily: MONO, fontSize: 12.5, fontWeight: '700', color: LIGHT },
  overline: { fontFamily: DISPLAY, fontSize: 10.5, letterSpacing: 0.8, color: '#ffc800' },
  code: { fontFamily: MONO, fontSize: 10.5, lineHeight: 17, color: '#dcd6d0' },
  badge: { width: 18, height: 18, alignItems: 'center', justifyContent: 'center', borderRadius: 6 },
  hash: { fontFamily: MONO, fontSize: 11, fontWeight: '700', color: '#fff' },
  face: { alignItems: 'center', justifyContent: 'center', borderRadius: 99 },
  letter: { fontFamily: DISPLAY, color: '#fff' },
  ring: { borderWidth: 2, borderColor: '#232120', borderRadius: 99 },
  live: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#6fd0a8' },
  bars: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 3 },
  bar: { width: 3, borderRadius: 2, backgroundColor: '#6fd0a8' },
  dot: { width: 5, height: 5, marginLeft: -4, borderRadius: 3, backgroundColor: LIGHT },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 99,
    backgroundColor: '#ffffff1f',
  },
  pillText: { fontFamily: DISPLAY, fontSize: 11, color: LIGHT },
  tile: { flex: 1, alignItems: 'center', paddingVertical: 10, borderRadius: 8 },
  option: {
    flexDirection: 'row',
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: '#ffffff14',
    overflow: 'hidden',
  },
  share: { position: 'absolute', top: 0, bottom: 0, left: 0, backgroundColor: '#ffc80040' },
});
