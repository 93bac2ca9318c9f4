/*
 * Lets the user switch partner networks on and off, with a page of rules to accept before the
 * first start. The service holds the lasting state, read through useOutrasRedes; the sheet itself
 * keeps only which page is showing and how a start is going. A start normally goes through run, so
 * that a refusal or failure shows on the main page, while switching off is sent without waiting.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, Text, View } from 'react-native';
import type { SheetProps } from '../../app/context';
import { ignore } from '../../base/ignore';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Note, Toggle } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { IRC_EXTERNO_AVISO_SUPERVISAO, IRC_EXTERNO_AVISO_SUPERVISAO_LONGO, IRC_EXTERNO_REGRAS } from '../access';
import { apelidoDaConta } from '../accountNick';
import { servicoOutrasRedes } from '../services/ServicoOutrasRedes';
import { useOutrasRedes } from '../services/useOutrasRedes';

/** Switches the partner networks on and off, after their rules. */
export const OutrasRedesSheet = ({ open, ...props }: SheetProps) => open && <OpenSheet {...props} />;

/**
 * Mounted only while the sheet is open, so the page and any error begin anew at each opening.
 */
function OpenSheet({ app, onClose }: Omit<SheetProps, 'open'>) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { ligado, aceito, bloqueio, redes, supervisionada } = useOutrasRedes();
  // True while the rules page takes the place of the main one.
  const [reading, setReading] = useState(false);
  const { busy, error, run, clear } = useAction();
  // The empty list of dependencies makes this run once per opening, as the component mounts anew
  // each time.
  useEffect(() => ignore(servicoOutrasRedes.reavalia()), []);

  // When ligar refuses, it resolves with the reason instead of rejecting. Throwing turns that into
  // a failure of run, so a refusal and a breakdown reach the same error line.
  const liga = async () => {
    const refusal = await servicoOutrasRedes.ligar();
    if (refusal) throw new Error(refusal);
  };
  const aceita = async () => {
    // Leaves the rules page whether accepting worked or not, as that page has no place for an
    // error. If it failed, the await throws and ligar is not called.
    await servicoOutrasRedes.aceitaRegras().finally(() => setReading(false));
    await liga();
  };
  // The order of the cases matters. Someone who is off and has accepted gets run(liga) at once;
  // someone who has not accepted and has no bloqueio sees the rules first, and aceita then does
  // the start. With bloqueio set the rules are passed over and ligar is asked directly.
  const toggle = () => {
    // Drops the error of an earlier attempt before the next one begins.
    clear();
    if (ligado) ignore(servicoOutrasRedes.desligar());
    // Switched on, off and on again: the first start is still running, and reports how it went.
    else if (busy) ignore(servicoOutrasRedes.ligar());
    else if (aceito || bloqueio) run(liga);
    else setReading(true);
  };

  // One element for two places: the page to accept and the foot of the main page.
  const rules = <Rules supervised={supervisionada} />;
  if (reading) {
    return (
      <SheetPage open onClose={onClose} title="Regras de uso" text="Leia antes de ligar." height="82%">
        {rules}
        <View style={s.rules}>
          <Botao primary label="Li e aceito as regras" onPress={() => run(aceita)} />
          <Botao label="Agora não" onPress={() => setReading(false)} />
        </View>
      </SheetPage>
    );
  }
  return (
    <SheetPage open onClose={onClose} title="Outras redes" height="82%">
      <Framed>
        <Toggle
          title="Conversar em redes parceiras"
          hint="Os canais liberados das redes parceiras aparecem na sua lista de canais e no Descobrir, e abrem como qualquer canal."
          on={ligado}
          onChange={toggle}
        />
      </Framed>
      {busy && <ActivityIndicator aria-label="Ligando" color={t.prt} />}
      <Outcome error={error || bloqueio} />
      <Labelled label="Seu apelido nas redes parceiras">
        <Text selectable style={s.nick}>
          {apelidoDaConta(app.session.userId)}
        </Text>
        <Note>É o apelido da sua conta. Se já existir na rede, usamos o mesmo com um número no fim.</Note>
      </Labelled>
      <Labelled label="Redes parceiras">
        {redes.map(({ id, nome, host }) => (
          <Text key={id} style={s.text}>
            {nome} · {host}
          </Text>
        ))}
        {!redes.length && (
          <Paragraph>
            {ligado ? 'Nenhuma rede parceira disponível agora.' : 'Aparecem aqui depois que você ligar.'}
          </Paragraph>
        )}
        <Note>Só entram canais e redes autorizados pela equipe do Vorla.</Note>
      </Labelled>
      <Labelled label="Regras">{rules}</Labelled>
    </SheetPage>
  );
}

/**
 * The text of a rule is also its key, so no two rules may read the same.
 */
function Rules({ supervised }: { supervised: boolean }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.rules}>
      {IRC_EXTERNO_REGRAS.map((rule, at) => (
        <View key={rule} style={s.rule}>
          <Text style={[s.text, s.number]}>{at + 1}.</Text>
          <Text style={[s.text, s.words]}>{rule}</Text>
        </View>
      ))}
      {supervised && (
        <View role="alert" aria-live="assertive" style={s.supervised}>
          <Text style={[s.text, s.bold]}>{IRC_EXTERNO_AVISO_SUPERVISAO}</Text>
          <Text style={s.text}>{IRC_EXTERNO_AVISO_SUPERVISAO_LONGO}</Text>
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.45, color: t.fg },
  nick: { fontFamily: t.mono, fontSize: 16, fontWeight: '700', color: t.fg },
  rules: { gap: 10 },
  rule: { flexDirection: 'row', gap: 6 },
  number: { minWidth: 18, color: t.mf },
  words: { flex: 1 },
  bold: { fontWeight: '700' },
  supervised: {
    gap: 4,
    padding: 12,
    borderWidth: 1,
    borderColor: t.wa,
    borderRadius: t.radius,
    backgroundColor: `${t.wa}14`,
  },
}));
