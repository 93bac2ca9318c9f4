/*
 * Shows the help screen, where chips switch between four tabs and a button into the help channel
 * stays below each of them. The rows for channel and person modes are built once, when the module
 * loads, from the tables in modeTable; the command rows come ready from commandHelp. Touches and
 * keys are written out here. A tab is a record with its name, subtitle and content component, and
 * the screen's only state is the chosen record. The tabs of pairs all draw through the same list,
 * while the colour tab draws its own palette and a formatted example.
 */
import { type ReactNode, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { MONO, type ThemeTokens } from '../../themes/themeTokens';
import { Chip, ChipRow } from '../../ui/Chip';
import { cardStyle } from '../../ui/card';
import { Fmt } from '../../ui/Fmt';
import { Framed } from '../../ui/Framed';
import { Label } from '../../ui/Label';
import { Paragraph } from '../../ui/Paragraph';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { HELP } from '../commandHelp';
import { FMT } from '../format';
import { IRC_COLOR_NAMES, IRC_COLORS } from '../ircColors';
import { CHANNEL_MODES, USER_MODES, type UserModeDef } from '../modeTable';
import { HelpChannel } from './HelpChannel';

/**
 * Pairs of what to do or type and its effect. The first string also serves as the React key in
 * `List`, so it must be unique within one set of rows.
 */
type Rows = readonly (readonly [string, string])[];

const TOUCHES: Rows = [
  ['Toque longo numa mensagem', 'responder, reagir, copiar, abrir o fio, denunciar'],
  ['Toque no nome do canal', 'informações e menu do canal'],
  ['Toque numa pessoa', 'perfil, conversar e, com cargo, silenciar, tirar ou bloquear'],
  ['@ + nome', 'marca alguém; quem é marcado é avisado'],
  ['/ no começo', 'comando no estilo do IRC (veja Comandos)'],
  ['Voltar do Android', 'fecha a tela de cima ou minimiza a chamada'],
];

const KEYS: Rows = [
  ['Enter', 'envia a mensagem'],
  ['Shift+Enter', 'nova linha'],
  ['Esc', 'fecha menus e folhas'],
];

/**
 * A mode with a symbol shows both: letter "x" with symbol "y" gives "+x y", and without a symbol
 * just "+x". Modes that aren't supported stay in the list, marked "(ainda não)".
 */
const CHANNEL_ROWS: Rows = CHANNEL_MODES.map(({ letter, symbol, name, description, supported }) => [
  `+${letter}${symbol ? ` ${symbol}` : ''}`,
  `${name}: ${description}${supported ? '' : ' (ainda não)'}`,
]);

/**
 * Typed as a Record over `who`, so a new value there fails the type check until it gets a label
 * here.
 */
const WHO: Record<UserModeDef['who'], string> = {
  self: 'você muda',
  oper: 'operador global',
  system: 'o sistema',
};

const USER_ROWS: Rows = USER_MODES.map(({ letter, name, description, who }) => [
  `+${letter}`,
  `${name}: ${description} · ${WHO[who]}`,
]);

/**
 * Bold and italic codes toggle, so each appears twice, to open and to close. The colour code takes
 * text and background numbers, here 4 on 8, and without numbers it ends the colours. Two digits
 * for each number keep a digit in the text that follows from being read as part of it.
 */
const EXAMPLE = `${FMT.bold}Bem-vindos!${FMT.bold} ${FMT.color}04,08 campeonato sábado ${FMT.color} ${FMT.italic}inscrições abertas${FMT.italic}`;

/**
 * The content components can be named before their declarations because function declarations are
 * hoisted. `Code` and `makeStyles` are constants, which works only because they are first read
 * during rendering, after the module has loaded.
 */
const TABS = [
  { name: 'Atalhos', sub: 'Toques e teclado para fazer tudo mais rápido.', Content: Atalhos },
  {
    name: 'Comandos',
    sub: 'Tudo o que dá para digitar no campo de mensagem, no estilo do IRC.',
    Content: Comandos,
  },
  { name: 'Modos', sub: 'Os modos de canal, como no IRC. Quem tem cargo muda com /mode.', Content: Modos },
  { name: 'Cores', sub: 'As 16 cores para texto e fundo, nos tópicos e nas mensagens.', Content: Cores },
];

export default function Ajuda({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  // Holds the record itself, not its name: the chips compare by identity, so the records must stay
  // the same objects between renders. The ScrollView is keyed by the tab's name, so a switch
  // mounts a new one, which starts at the top instead of at the old tab's scroll position.
  const [tab, setTab] = useState(TABS[0]!);
  return (
    <View style={s.page}>
      <TopBar onBack={app.nav.back} title="Ajuda" sub={<Text style={s.sub}>{tab.sub}</Text>} />
      <ChipRow>
        {TABS.map((one) => (
          <Chip key={one.name} label={one.name} on={one === tab} onPress={() => setTab(one)} />
        ))}
      </ChipRow>
      <ScrollView key={tab.name} contentContainerStyle={s.column}>
        <tab.Content />
        <Label style={s.section}>Falar com a equipe</Label>
        <HelpChannel app={app} />
      </ScrollView>
    </View>
  );
}

function Atalhos() {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <Label>Toques</Label>
      <List t={t} rows={TOUCHES} />
      <Label style={s.section}>Teclado (navegador ou teclado físico)</Label>
      <List t={t} rows={KEYS} mono />
    </>
  );
}

function Comandos() {
  return (
    <>
      <Paragraph>
        Digite no campo de mensagem. Para mandar uma barra no começo, use <Code>{'//'}</Code>.
      </Paragraph>
      <List t={useTheme()} rows={HELP} mono />
    </>
  );
}

function Modos() {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <Paragraph>
        Como no IRC: <Code>/mode +o lontra</Code> dá operador, <Code>/mode +m</Code> deixa o canal moderado.
      </Paragraph>
      <List t={t} rows={CHANNEL_ROWS} mono />
      <Label style={s.section}>Modos de pessoa (/umode)</Label>
      <List t={t} rows={USER_ROWS} mono />
    </>
  );
}

/**
 * The position in `IRC_COLOR_NAMES` is the colour's number, both as shown and as the index into
 * `IRC_COLORS`, so the two tables must keep the same order.
 */
function Cores() {
  const s = useStyles(makeStyles);
  return (
    <>
      <View style={[s.box, s.palette]}>
        {IRC_COLOR_NAMES.map((name, color) => (
          <View key={name} style={s.color}>
            <View style={[s.swatch, { backgroundColor: IRC_COLORS[color] }]} />
            <Text style={s.number}>{color}</Text>
            <Text style={s.name}>{name}</Text>
          </View>
        ))}
      </View>
      <Label style={s.section}>Exemplo</Label>
      <View style={s.box}>
        <Text style={s.name}>
          <Fmt text={EXAMPLE} />
        </Text>
      </View>
    </>
  );
}

/**
 * Sets only the font family, so that size and colour can come from the text around it.
 */
const Code = ({ children }: { children: ReactNode }) => <Text style={{ fontFamily: MONO }}>{children}</Text>;

/** What to do or to type, each with what it does. */
export function List({ t, rows, mono }: { t: ThemeTokens; rows: Rows; mono?: boolean }) {
  // `mono` changes the first column alone; the effect keeps the normal font.
  const s = useStyles(makeStyles);
  return (
    <Framed>
      {rows.map(([what, effect]) => (
        <View key={what} style={s.row}>
          <Text style={[s.what, mono && { fontFamily: t.mono }]}>{what}</Text>
          <Text style={s.effect}>{effect}</Text>
        </View>
      ))}
    </Framed>
  );
}

/**
 * Each `color` cell takes half the width, which makes two columns. The palette therefore has only
 * a `rowGap`: a gap between columns would push two halves past the full width and wrap them to one
 * per line.
 */
const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
  sub: { fontFamily: t.font, fontSize: 12, lineHeight: 16, color: t.mf },
  column: { gap: 8, padding: 16, paddingBottom: 60 },
  section: { marginTop: 12 },
  row: {
    gap: 2,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  what: { fontFamily: t.font, fontSize: 13.5, fontWeight: '700', color: t.fg },
  effect: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
  box: { padding: 14, ...cardStyle(t) },
  palette: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  color: { flexDirection: 'row', alignItems: 'center', gap: 8, width: '50%' },
  swatch: { width: 22, height: 22, borderWidth: 1, borderColor: t.bd, borderRadius: 6 },
  number: { width: 20, fontFamily: MONO, fontSize: 13, color: t.mf },
  name: { flexShrink: 1, fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.fg },
}));
