/*
 * Shows the account's age band in a sheet and, while that band is 'unknown', offers a button that
 * swaps the sheet for a full layer running the onboarding flow from its age step. The wizard
 * stores no result of its own: its exits lead to one callback, which hands a given age to the
 * parent and returns to the sheet. The parent owns the age, so a new band shows up here only once
 * it comes back in as `age`.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext, SheetProps } from '../../app/context';
import { SlideIn } from '../../platform/views/SlideIn';
import { Botao } from '../../ui/Botao';
import { ScreenGuard } from '../../ui/Guard';
import { Icon } from '../../ui/Icon';
import { Layer } from '../../ui/Layer';
import { Outcome } from '../../ui/Outcome';
import { onDemand } from '../../ui/onDemand';
import { Page } from '../../ui/Page';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useBack } from '../../ui/useBack';
import { type AgeInfo, bandNotice } from '../age';
import { AgeBandLine } from './AgeBandLine';

const PrimeiroAcesso = onDemand(() => import('./onboarding/PrimeiroAcesso'));

interface Props extends SheetProps {
  age?: AgeInfo;
  /** Why the age is not known. */
  error: string;
  onAge(age: AgeInfo): void;
}

/** The account's age band, what it means, and the way to give an age that is missing. */
export function AgeSheet({ app, age, error, onAge, open, onClose }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [asking, setAsking] = useState(false);
  const notice = age && bandNotice(age);
  // Serves both finishing and giving up: without an age `onAge` is skipped, so a cancel leaves the
  // known value as it was.
  const end = (given?: AgeInfo) => {
    if (given) onAge(given);
    setAsking(false);
  };
  // Stands below the hooks, because returning before one of them would change their order between
  // renders.
  if (asking) return <AgeWizard app={app} age={age} onEnd={end} />;
  return (
    <SheetPage open={open} onClose={onClose} title="Idade">
      <AgeBandLine age={age} />
      <Outcome error={error} />
      {!!notice && <Paragraph>{notice}</Paragraph>}
      <View style={s.box}>
        <Icon n="shield" s={20} c={t.mf} />
        <Text style={s.text}>
          Guardamos a faixa (como 18+ ou 13–17), nunca seu documento. A data de nascimento só serve para o aviso de
          aniversário e você escolhe quem vê dia e mês.
        </Text>
      </View>
      {age?.band === 'unknown' && <Botao label="Informar idade" primary onPress={() => setAsking(true)} />}
    </SheetPage>
  );
}

/**
 * `onDone` forwards its argument as the new age. The arrow functions around `onEnd` drop whatever
 * they are called with, so that leaving through them never counts as giving an age.
 */
function AgeWizard({ app, age, onEnd }: { app: AppContext; age?: AgeInfo; onEnd(age?: AgeInfo): void }) {
  useBack(onEnd);
  return (
    <Layer label="Informar idade">
      <SlideIn style={{ flex: 1 }}>
        <Page>
          <ScreenGuard onBack={() => onEnd()}>
            <PrimeiroAcesso
              session={app.session}
              api={app.api}
              start="idade"
              initialAge={age}
              exitLabel="Cancelar"
              onDone={onEnd}
              onLogout={() => onEnd()}
            />
          </ScreenGuard>
        </Page>
      </SlideIn>
    </Layer>
  );
}

const makeStyles = styles((t) => ({
  box: { flexDirection: 'row', gap: 12, padding: 14, borderRadius: t.radius, backgroundColor: t.sec },
  text: { flex: 1, fontFamily: t.font, fontSize: 13.5, lineHeight: 20, color: t.fg },
}));
