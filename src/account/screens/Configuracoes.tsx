/*
 * Draws the searchable list of personal settings from one table and opens what belongs to the
 * pressed row. `sheet` holds the key of the open sheet, so at most one is open at a time. Most
 * sheets come from the table and share the same props; those for age and legal texts need more and
 * are placed by hand, while two rows push a page onto the navigation instead. The details beside
 * the labels come from the session and from hooks.
 */
import { type ComponentType, useState } from 'react';
import { ScrollView, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import type { AppContext, SheetProps } from '../../app/context';
import { finds } from '../../base/strings';
import { VoiceSheet } from '../../calls/screens/VoiceSheet';
import { MEMBER_GROUPINGS, memberGroupingOf } from '../../channels/memberGroups';
import { MemberGroupingSheet } from '../../channels/screens/MemberGroupingSheet';
import { AppPasswordsSheet } from '../../irc/screens/AppPasswordsSheet';
import { OutrasRedesSheet } from '../../irc/screens/OutrasRedesSheet';
import { useOutrasRedes } from '../../irc/services/useOutrasRedes';
import { AgendaSheet } from '../../notify/screens/AgendaSheet';
import { SonsScreen } from '../../notify/screens/settings/Sons';
import { soundSummary } from '../../notify/settings';
import { LegalSheet } from '../../safety/screens/LegalSheet';
import { MyReportsSheet } from '../../safety/screens/MyReportsSheet';
import { TicketsSheet } from '../../safety/screens/TicketsSheet';
import { AliasesSheet } from '../../text/screens/AliasesSheet';
import { EmptyList } from '../../ui/EmptyList';
import type { IconName } from '../../ui/iconPaths';
import { MenuRow } from '../../ui/MenuRow';
import { SearchField } from '../../ui/SearchField';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useBack } from '../../ui/useBack';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { type AgeInfo, awaitsGuardian, bandLabel } from '../age';
import { useDevices } from '../services/useDevices';
import { useMyAge } from '../services/useMyAge';
import { AgeSheet } from './AgeSheet';
import { AniversarioSheet } from './AniversarioSheet';
import { AppsMeusSheet } from './AppsMeusSheet';
import { BlockedSheet } from './BlockedSheet';
import { ContatoSheet } from './ContatoSheet';
import { DevicesSheet } from './DevicesSheet';
import { ExportSheet } from './ExportSheet';
import { OAuthGrantsSheet } from './OAuthGrantsSheet';
import { PedidoExclusaoSheet } from './PedidoExclusaoSheet';
import { PostPrivacySheet } from './PostPrivacySheet';
import { PrivacySheet } from './PrivacySheet';
import { SegurancaSheet } from './SegurancaSheet';

interface Setting {
  label: string;
  icon: IconName;
  /** The sheet that the row opens. Rows without one lead to a page, or to a sheet that needs more props. */
  Sheet?: ComponentType<SheetProps>;
}

/** In the order of the list. */
const SETTINGS = {
  salvos: { label: 'Salvos', icon: 'bookmark' },
  aliases: { label: 'Aliases', icon: 'term', Sheet: AliasesSheet },
  agenda: { label: 'Lembretes e agendadas', icon: 'bell', Sheet: AgendaSheet },
  sons: { label: 'Sons', icon: 'volume', Sheet: SonsScreen },
  voz: { label: 'Voz e vídeo', icon: 'unmute', Sheet: VoiceSheet },
  seguranca: { label: 'Segurança', icon: 'lock', Sheet: SegurancaSheet },
  privacidade: { label: 'Privacidade', icon: 'lock', Sheet: PrivacySheet },
  publicacoes: { label: 'Privacidade das publicações', icon: 'eye', Sheet: PostPrivacySheet },
  idade: { label: 'Idade', icon: 'shield' },
  contato: { label: 'E-mail e telefone', icon: 'link', Sheet: ContatoSheet },
  aniversario: { label: 'Aniversário', icon: 'calendar', Sheet: AniversarioSheet },
  bloqueados: { label: 'Bloqueados', icon: 'block', Sheet: BlockedSheet },
  denuncias: { label: 'Suas denúncias', icon: 'flag', Sheet: MyReportsSheet },
  'senhas-de-app': { label: 'Senhas de app', icon: 'term', Sheet: AppPasswordsSheet },
  'outras-redes': { label: 'Outras redes', icon: 'term', Sheet: OutrasRedesSheet },
  apps: { label: 'Apps instalados', icon: 'grid', Sheet: AppsMeusSheet },
  'apps-de-fora': { label: 'Apps com acesso', icon: 'link', Sheet: OAuthGrantsSheet },
  pedidos: { label: 'Pedir ajuda à equipe', icon: 'help', Sheet: TicketsSheet },
  aparelhos: { label: 'Aparelhos conectados', icon: 'key', Sheet: DevicesSheet },
  pessoas: { label: 'Pessoas nos canais', icon: 'users', Sheet: MemberGroupingSheet },
  exportar: { label: 'Exportar meus dados', icon: 'download', Sheet: ExportSheet },
  'excluir-conta': { label: 'Excluir minha conta', icon: 'trash', Sheet: PedidoExclusaoSheet },
  ajuda: { label: 'Ajuda, atalhos e comandos', icon: 'help' },
  legal: { label: 'Privacidade e termos', icon: 'lock' },
} satisfies Record<string, Setting>;

/**
 * `satisfies` checks the table without widening it, so its keys stay literal types and a misspelt
 * key in `details` or `press` does not compile.
 */
type Key = keyof typeof SETTINGS;

/**
 * `Object.entries` types its keys as plain strings, so the cast brings back `Key`, and it lets
 * `Sheet` be read on rows that have none. The order is that of the table, as no key looks like an
 * integer.
 */
const ROWS = Object.entries(SETTINGS) as [Key, Setting][];

/** Every personal setting, to be searched, each in a sheet of its own. */
export function Configuracoes({ app, onBack }: { app: AppContext; onBack(): void }) {
  const s = useStyles(makeStyles);
  const [filter, setFilter] = useVisitState('filter', '');
  const [sheet, setSheet] = useState<Key | null>(null);
  // Held outside the sheet, so the document chosen last is still selected when the sheet is opened
  // again during this visit.
  const [doc, setDoc] = useState<LegalDocId>('privacidade');
  // Owned here because both the row's detail and the age sheet read it. An age given in the sheet
  // replaces the value through `change`, so both show it without another load.
  const age = useMyAge(app);
  // The second argument follows the open sheet, for example from 'none' to 'aparelhos' and back,
  // so that the count can keep up with what was done there.
  const devices = useDevices(app, sheet ?? 'none');
  const { session, nav } = app;
  // These selectors pick out a flag, a count, a grouping and a text instead of handing the whole
  // session to the drawing code.
  const asks = useSession(session, (of) => of.askBeforeDm());
  const blocked = useSession(session, (of) => of.blockedUsers().length);
  const grouping = useSession(session, (of) => memberGroupingOf(of.layoutPrefs().members_group));
  const sounds = useSession(session, (of) => soundSummary(of.soundPrefs()));
  const partners = useOutrasRedes();
  // Empties the search before going back, so that the next visit starts with the full list.
  const leave = () => {
    setFilter('');
    onBack();
  };
  useBack(leave, true, { isScreen: true });

  const close = () => setSheet(null);
  // A row needs a label that matches the search, and 'outras-redes' must be available too. Only
  // the rows are narrowed: the sheets below are drawn from the full `ROWS`, so the filter cannot
  // unmount one.
  const rows = ROWS.filter(
    ([key, { label }]) => finds(filter, label) && (key !== 'outras-redes' || partners.disponivel),
  );
  // Rows without an entry show no detail, and false or empty values become undefined when the row
  // is drawn. No blocked users gives false and thus nothing, three give '3', but an empty device
  // list gives '0', since that text counts as true.
  const details: { [K in Key]?: string | false } = {
    sons: sounds,
    privacidade: asks && 'Pedir contato',
    idade: age.value && ageDetail(age.value),
    bloqueados: blocked > 0 && String(blocked),
    'outras-redes': partners.ligado ? 'Ligado' : 'Desligado',
    aparelhos: devices && String(devices.length),
    pessoas: MEMBER_GROUPINGS.find(({ value }) => value === grouping)?.label,
  };
  // 'idade' and 'legal' have no `Sheet` in the table, yet their keys are set here like the others
  // and matched by the two sheets placed by hand. A new row needs a `Sheet`, a branch here or such
  // a sheet, or pressing it would open nothing.
  const press = (key: Key) => {
    if (key === 'salvos') nav.push({ k: 'saved' });
    else if (key === 'ajuda') nav.push({ k: 'help' });
    else setSheet(key);
  };

  // The sheets of the table are mounted along with the screen and learn from `open` whether to
  // show. Their state therefore outlasts closing, and a sheet that needs fresh data or a clean
  // start has to follow `open` itself.
  return (
    <>
      <TopBar title="Configurações" onBack={leave} backLabel="Voltar para Você" />
      <ScrollView style={s.page} keyboardShouldPersistTaps="handled">
        <View style={s.search}>
          <SearchField clear value={filter} onChange={setFilter} placeholder="Buscar nas configurações" />
        </View>
        {rows.map(([key, { label, icon }]) => (
          <MenuRow key={key} icon={icon} label={label} detail={details[key] || undefined} onPress={() => press(key)} />
        ))}
        {!rows.length && <EmptyList text={`Nenhuma configuração com "${filter.trim()}".`} />}
      </ScrollView>
      {ROWS.map(([key, { Sheet }]) => Sheet && <Sheet key={key} app={app} open={sheet === key} onClose={close} />)}
      <AgeSheet
        app={app}
        age={age.value}
        error={age.error}
        onAge={(next) => age.change(() => next)}
        open={sheet === 'idade'}
        onClose={close}
      />
      <LegalSheet open={sheet === 'legal'} doc={doc} onDoc={setDoc} onClose={close} />
    </>
  );
}

/**
 * The guardian test comes first, because an age that still waits for one shows this fixed text in
 * place of its band's label.
 */
const ageDetail = (age: AgeInfo): string =>
  awaitsGuardian(age) ? '13–17 · esperando responsável' : bandLabel(age.band);

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
  search: {
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
}));
