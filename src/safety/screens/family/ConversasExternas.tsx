/*
 * Lets a guardian read what a dependent wrote and received on partner networks, as a filtered list
 * that can't be edited. The filter state goes to useSupervisedTalks, which hands back the lines, a
 * summary of the windows and a function for older lines. Filters changes that state, and the list
 * draws the lines under a header that holds the notice, the risk count and the filters. Loading,
 * failure and an empty result share one place in the header while there are no lines.
 */
import { memo, useState } from 'react';
import { FlatList, Text, View } from 'react-native';
import type { SupervisedTalks, SupervisedWindow, TalksQuery } from '../../../api/partnerNetworks';
import { counted } from '../../../base/strings';
import { Failed } from '../../../ui/Failed';
import { Icon } from '../../../ui/Icon';
import { Label } from '../../../ui/Label';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { Paragraph } from '../../../ui/Paragraph';
import { Pill, Pills } from '../../../ui/Pill';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { Waiting } from '../../../ui/Waiting';
import { familyWhen } from '../../familyTexts';
import { useSupervisedTalks } from '../../services/useSupervisedTalks';
import { riscosTexto, riskLabel, type SupervisedLine, windowLabel } from '../../supervisedTalks';
import { TagChip } from '../TagChip';
import { textStyles } from '../textStyles';
import { COLUMN, FamilyButton, FamilyCard } from './pieces';

interface Props {
  depName: string;
  /**
   * Fetches the talks for one query; the hook calls it, not this component.
   */
  load(query: TalksQuery): Promise<SupervisedTalks>;
}

/** What a dependent wrote and read on partner networks. */
export function ConversasExternas({ depName, load }: Props) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // An empty object means every channel and every line, with or without alerts.
  const [filter, setFilter] = useState<TalksQuery>({});
  const { summary, lines, hasMore, loading, error, maisAntigas } = useSupervisedTalks(load, filter);
  // Added up from the summary's windows, not from the lines loaded so far, so older lines need not
  // be fetched to count. Windows with 2 and 1 give 3; before the summary arrives it is 0, which
  // keeps the alert hidden.
  const risks = summary?.janelas.reduce((sum, { riscos }) => sum + riscos, 0) ?? 0;

  // The order matters: loading comes first, so a retry shows progress in place of the old error,
  // and the text for an empty list appears only when neither applies. Retrying uses the same
  // function as loading more.
  const noLines = () => {
    if (loading) return <Waiting />;
    if (error) return <Failed text={error} onRetry={maisAntigas} />;
    return <Paragraph>{filter.soRiscos ? 'Nenhum alerta neste filtro.' : 'Nenhuma mensagem neste filtro.'}</Paragraph>;
  };
  // The notice on storage and logged reading is drawn even before any data arrives, with 14 days
  // standing in until the summary gives its own number. The filters wait for the summary, since
  // their pills come from its windows.
  const head = (
    <View style={s.head}>
      <FamilyCard accent={risks > 0}>
        <Text style={x.strong}>Conversas externas (outras redes IRC)</Text>
        <Text style={x.small}>
          Conversas de {depName} em canais de redes parceiras, guardadas por{' '}
          {counted(summary?.retencaoDias ?? 14, 'dia')} e apagadas depois. Cada vez que você abre esta página, a leitura
          fica registrada e {depName} vê esse registro. Você não pode editar nem apagar.
        </Text>
      </FamilyCard>
      {risks > 0 && (
        <View role="alert" aria-live="assertive" collapsable={false} style={x.row}>
          <Icon n="shield" s={18} c={t.de} />
          <Text style={[x.strong, x.danger, x.fill]}>
            {counted(risks, 'mensagem', 'mensagens')} com alerta de risco
          </Text>
        </View>
      )}
      {summary && <Filters windows={summary.janelas} filter={filter} onChange={setFilter} />}
      {summary && <Label>Mensagens · mais novas primeiro</Label>}
      {!lines.length && noLines()}
    </View>
  );
  // Needs at least one line, so an error on an empty list is shown by noLines alone and not twice.
  const foot = lines.length > 0 && hasMore && (
    <View style={s.foot}>
      <Outcome error={error} />
      <FamilyButton label={loading ? 'Carregando…' : 'Carregar mais'} busy={loading} onPress={maisAntigas} />
    </View>
  );
  // The header is part of the list and scrolls with it. foot can be false, which
  // ListFooterComponent doesn't accept, hence the undefined.
  return (
    <FlatList
      data={lines}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => <LinhaExterna line={item} depName={depName} />}
      ListHeaderComponent={head}
      ListFooterComponent={foot || undefined}
      initialNumToRender={15}
      windowSize={7}
      contentContainerStyle={[COLUMN, s.list]}
    />
  );
}

interface FiltersProps {
  windows: SupervisedWindow[];
  filter: TalksQuery;
  onChange(filter: TalksQuery): void;
}

function Filters({ windows, filter, onChange }: FiltersProps) {
  // Taken out so that a change of channel can carry it along: the alert filter survives choosing
  // or dropping a channel.
  const { soRiscos } = filter;
  return (
    <Labelled label="Por canal">
      {!windows.length && <Paragraph>Nenhuma conversa externa guardada.</Paragraph>}
      <Pills>
        {windows.length > 1 && (
          <Pill label="Todos" on={!filter.janela} onPress={() => filter.janela && onChange({ soRiscos })} />
        )}
        {windows.map((window) => {
          const { rede, janela } = window;
          // Both parts are compared because two networks can each have a channel of the same name,
          // such as "#geral".
          const on = filter.rede === rede && filter.janela === janela;
          // Pressing the chosen pill again drops the channel and goes back to all of them.
          return (
            <Pill
              key={`${rede} ${janela}`}
              label={windowLabel(window)}
              on={on}
              onPress={() => onChange(on ? { soRiscos } : { rede, janela, soRiscos })}
            />
          );
        })}
        <Pill label="Só alertas" on={!!soRiscos} onPress={() => onChange({ ...filter, soRiscos: !soRiscos })} />
      </Pills>
    </Labelled>
  );
}

/**
 * memo lets a line skip the redraw while its object and depName stay the same, for instance when
 * older lines are added below.
 */
const LinhaExterna = memo(({ line, depName }: { line: SupervisedLine; depName: string }) => {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  const { em, janela, de, texto, minha, riscos } = line;
  const author = minha ? depName : de;
  // Doubles as a flag: it is empty without risks, and otherwise both extends the spoken label and
  // turns on the risky border.
  const alert = riscos.length ? `. Alerta: ${riscosTexto(riscos)}` : '';
  return (
    <View role="article" aria-label={`${author} em ${janela}: ${texto}${alert}`} style={[s.line, !!alert && s.risky]}>
      <View style={s.about}>
        <Text style={[x.time, s.where]}>
          {familyWhen(em)} {janela}
        </Text>
        {riscos.map((risk) => (
          <TagChip key={risk} alert text={riskLabel(risk)} />
        ))}
      </View>
      <Text selectable style={x.body}>
        <Text style={[x.bold, minha && s.own]}>{author}: </Text>
        {texto}
      </Text>
    </View>
  );
});

/**
 * The list's gap of 0 goes after COLUMN and overrides any gap set there; the space between lines
 * comes from the margin in line. risky follows line, so its thicker border replaces the plain one.
 */
const makeStyles = styles((t) => ({
  list: { gap: 0 },
  head: { gap: 12, marginBottom: 8 },
  foot: { gap: 8, marginTop: 6 },
  line: {
    gap: 4,
    marginBottom: 6,
    padding: 10,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    backgroundColor: t.card,
  },
  risky: { borderWidth: 2, borderColor: t.de },
  about: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  where: { maxWidth: '100%' },
  own: { color: t.prt },
}));
