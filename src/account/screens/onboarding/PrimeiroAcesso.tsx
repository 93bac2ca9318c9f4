/*
 * Runs the onboarding as a small state machine: `step` names the screen on show, and each screen
 * gets callbacks that set the next one. The usual path is name, photo, interests, age, security
 * and the closing screen, entered at `start`. The age and the typed date live here, because the
 * screens unmount as the step changes. It ends through `onDone`, or through `onLogout` when the
 * user leaves.
 */
import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import type { ProductApi } from '../../../api/ProductApi';
import type { SegundoFatorApi } from '../../../api/secondFactor';
import type { ChatSession } from '../../../session/ChatSession';
import { DISPLAY } from '../../../themes/themeTokens';
import { BrandMark } from '../../../ui/BrandMark';
import { styles, useStyles } from '../../../ui/theme';
import { useBack } from '../../../ui/useBack';
import type { AgeInfo } from '../../age';
import { useSegundoFator } from '../../services/useSegundoFator';
import { ApelidoStep } from './ApelidoStep';
import { FotoStep } from './FotoStep';
import { IdadeStep } from './IdadeStep';
import { InteressesStep } from './InteressesStep';
import { ProntoStep } from './ProntoStep';
import { SegurancaStep } from './SegurancaStep';
import { type StepKey, Steps } from './Steps';

interface Props {
  session: ChatSession;
  api: ProductApi;
  /** The step it begins with: going back from there leaves the onboarding. */
  start: StepKey;
  /**
   * Only seeds the state; a later change of this prop is not picked up.
   */
  initialAge?: AgeInfo;
  /** Called without an age when the user postpones that step. */
  onDone(age?: AgeInfo): void;
  onLogout(): void;
  /** The label of the button that leaves the first step. */
  exitLabel?: string;
  segundoFator?: SegundoFatorApi;
}

/**
 * Where back leads from each step. Steps without an entry have no way back, so once past the age
 * step the user can't return to it.
 */
const BEFORE: Partial<Record<StepKey, StepKey>> = { foto: 'apelido', interesses: 'foto', idade: 'interesses' };

/** The onboarding of an account: its name, photo, interests, age and two-step verification. */
export default function PrimeiroAcesso({
  session,
  api,
  start,
  initialAge,
  onDone,
  onLogout,
  exitLabel = 'Sair',
  segundoFator,
}: Props) {
  const s = useStyles(makeStyles);
  // Made here on each render whatever the step, as hooks can't be called conditionally.
  const cliente = useSegundoFator(session, segundoFator);
  const [step, setStep] = useState(start);
  const [age, setAge] = useState(initialAge);
  const [born, setBorn] = useState({ day: '', month: '', year: '' });

  // The starting step has nothing before it, even if the table has an entry. Begun at 'idade',
  // back from there logs out; begun at 'apelido', the same screen goes back to 'interesses'.
  const before = step === start ? undefined : BEFORE[step];
  const back = () => (before ? setStep(before) : onLogout());
  useBack(back, !!before, { isScreen: true });
  const backLabel = before ? 'Voltar' : exitLabel;

  // Functions and not elements, so only the current step's element is created.
  const steps = {
    apelido: () => <ApelidoStep session={session} backLabel={backLabel} onBack={back} onNext={() => setStep('foto')} />,
    foto: () => (
      <FotoStep
        onSave={(photo) => session.setMyAvatar(photo).then(() => setStep('interesses'))}
        onSkip={() => setStep('interesses')}
        onBack={back}
      />
    ),
    interesses: () => <InteressesStep session={session} onBack={back} onNext={() => setStep('idade')} />,
    // The band picks the way on: 'under13' skips the security step and goes straight to the
    // closing screen, where the only button logs out. Postponing calls `onDone` with no age and
    // skips both remaining screens.
    idade: () => (
      <IdadeStep
        api={api}
        age={age}
        onAge={setAge}
        born={born}
        onBorn={setBorn}
        backLabel={backLabel}
        onBack={back}
        onNext={(band) => setStep(band === 'under13' ? 'pronto' : 'seguranca')}
        onLater={() => onDone()}
      />
    ),
    // Activating and declining both arrive here as `onDone`, so this step never blocks the way.
    seguranca: () => <SegurancaStep cliente={cliente} onDone={() => setStep('pronto')} />,
    pronto: () => <ProntoStep age={age} onDone={() => onDone(age)} onLogout={onLogout} />,
  };
  // The step is the key of the ScrollView, so each step mounts a new one that begins at the top
  // and not at the last scroll position.
  return (
    <View style={s.page}>
      <View style={s.head}>
        <View style={s.brand}>
          <BrandMark size={30} />
          <Text style={s.name}>Vorla</Text>
        </View>
        <Steps step={step} />
      </View>
      <ScrollView key={step} keyboardShouldPersistTaps="handled" contentContainerStyle={s.content}>
        <View style={s.card}>{steps[step]()}</View>
        {step !== 'pronto' && (
          <Text style={s.foot}>Seu cadastro fica salvo. Dá para continuar depois de onde parou.</Text>
        )}
      </ScrollView>
    </View>
  );
}

const makeStyles = styles((t) => {
  // Shared by the header and the scrolled content, so both keep the same width and edges on wide
  // screens.
  const column = { width: '100%', maxWidth: 520, alignSelf: 'center', paddingHorizontal: 16 } as const;
  return {
    page: { flex: 1, backgroundColor: t.bg },
    head: { ...column, gap: 16, paddingVertical: 16 },
    brand: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    name: { fontFamily: DISPLAY, fontSize: 22, color: t.fg },
    content: { ...column, gap: 14, paddingBottom: 24 },
    card: { gap: 16, padding: 20, borderRadius: t.radius + 4, backgroundColor: t.card },
    foot: { fontFamily: t.font, fontSize: 12.5, lineHeight: 18, textAlign: 'center', color: t.mf },
  };
});
