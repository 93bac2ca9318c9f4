/*
 * Gathers the privacy settings from two sources. Those kept by the chat session are read and
 * written through the SWITCHES table and the colour card; those about who can find the user come
 * from the API. Both send their writes through `save`, so they share one error in the foot of the
 * sheet. The session's switches show what is stored, whereas the search switches show a press at
 * once and fall back to the stored value if the server refuses it.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { SheetProps } from '../../app/context';
import { queue } from '../../base/promises';
import {
  DEFAULT_SEARCH_PREFS,
  SEARCH_PREF_ROWS,
  SEARCH_PREFS_NOTE,
  type SearchPrefs,
  toggledPrefs,
} from '../../people/search';
import type { ChatSession } from '../../session/ChatSession';
import { ColorCard } from '../../ui/ColorCard';
import { Framed } from '../../ui/Framed';
import { Toggle } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useRefusal } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';

/**
 * One row of the session's settings. `read` is called in every render, so it has to be synchronous
 * and cheap; `write` gets the new state, not a request to flip.
 */
interface Switch {
  label: string;
  hint: string;
  read(session: ChatSession): boolean;
  write(session: ChatSession, on: boolean): Promise<void>;
}

const SWITCHES: Switch[] = [
  {
    label: 'Perguntar antes de receber mensagens diretas',
    hint: 'Quem não é seu amigo manda um pedido de contato; a mensagem só aparece se você aceitar.',
    read: (session) => session.askBeforeDm(),
    write: (session, on) => session.setAskBeforeDm(on),
  },
  {
    label: 'Receber chamar atenção',
    hint: 'Quando um amigo chamar sua atenção numa conversa direta, a tela treme e o celular vibra.',
    read: (session) => session.nudgeReceive(),
    write: (session, on) => session.setNudgeReceive(on),
  },
  {
    label: 'Mostrar quando li',
    hint: 'Vale em conversas diretas, grupos pequenos e canais privados: quem mandou vê “Lida” (✓✓ azul) quando você abre a conversa.',
    read: (session) => session.showRead(),
    write: (session, on) => session.setShowRead(on),
  },
  {
    label: 'Voltar sozinho quando me tirarem de um canal',
    hint: 'Se alguém te tirar de um canal, você entra de novo em seguida. Bloqueio continua valendo.',
    read: (session) => session.autoRejoin(),
    write: (session, on) => session.setAutoRejoin(on),
  },
  {
    label: 'Avisar quando eu ainda não conferi os aparelhos de alguém',
    hint: 'Pede para comparar os emojis com a pessoa nas conversas cifradas. Bots e serviços nunca pedem.',
    read: (session) => session.verifyNotice(),
    write: (session, on) => session.setVerifyNotice(on),
  },
];

/** What others learn of the user, what reaches them, and the colours that they write in. */
export function PrivacySheet({ app: { session, api }, open, onClose }: SheetProps) {
  const [error, setError] = useState('');
  const refusal = useRefusal(open);
  // Queues the requests, so that the last press is also the last that the server hears.
  const [inTurn] = useState(queue);
  const prefs = useAnswer(() => api.searchPrefs(), open, 'Não deu para carregar quem pode te encontrar.');

  // What was pressed shows at once, over what is stored, until the server has answered.
  const [pressed, setPressed] = useState<[key: keyof SearchPrefs, on: boolean][]>([]);
  // Replays the unanswered presses, oldest first, over the stored preferences, with the defaults
  // filling in what is not loaded. For a switch stored as off, a first press shows on; a second
  // press before the reply is then computed from that, so it sends off, and both wait in
  // `pressed`.
  const shown = pressed.reduce((before, press) => toggledPrefs(before, ...press), {
    ...DEFAULT_SEARCH_PREFS,
    ...prefs.value,
  });

  // Takes a promise that is already running and turns its failure into the error text. The failure
  // stops here, so a caller that awaits `save` goes on to its next step in both cases.
  const save = async (change: Promise<unknown>, otherwise?: string) => {
    setError('');
    try {
      await change;
    } catch (failure) {
      setError(refusal(failure, otherwise));
    }
  };
  const find = async (key: keyof SearchPrefs, on: boolean) => {
    // Kept in a variable because the press is later removed by identity. An equal pair from
    // another press of the same switch would be a different array and stays.
    const press: (typeof pressed)[number] = [key, on];
    setPressed((all) => [...all, press]);
    // The reply is stored as part of the awaited promise, before the press is dropped. In the
    // other order the switch would jump back to its old position for a moment.
    const stored = inTurn(() => api.setSearchPrefs({ [key]: on })).then((reply) => prefs.change(() => reply));
    await save(stored, 'Não deu para salvar. Tente de novo.');
    // Reached after a failure too, which is what returns the switch to the stored value.
    setPressed((all) => all.filter((other) => other !== press));
  };

  // Errors of saving go to the foot; an error of loading the search preferences stays beside the
  // rows that it concerns.
  return (
    <SheetPage open={open} onClose={onClose} title="Privacidade" foot={!!error && <Outcome error={error} />}>
      <OfTheSession session={session} save={save} />
      <Labelled label="Quem pode me encontrar">
        <Framed>
          {SEARCH_PREF_ROWS.map(({ key, label, hint }) => (
            <Toggle key={key} title={label} hint={hint} on={shown[key]} onChange={() => find(key, !shown[key])} />
          ))}
        </Framed>
      </Labelled>
      <Paragraph>{SEARCH_PREFS_NOTE}</Paragraph>
      <Outcome error={prefs.error} />
    </SheetPage>
  );
}

/**
 * Narrower than the sheet's own `save`: this part gives no fallback text.
 */
interface SessionProps {
  session: ChatSession;
  save(change: Promise<unknown>): void;
}

/** The settings that the chat session keeps; each shows what is stored. */
function OfTheSession({ session, save }: SessionProps) {
  const s = useStyles(makeStyles);
  // Its result is not used. The values below are read with plain calls on the session, so this
  // hook is what ties the component to the session's changes.
  useSession(session);
  return (
    <>
      <Framed>
        {SWITCHES.map(({ label, hint, read, write }) => {
          // Nothing is assumed in advance: the switch moves when `read` gives the new value, and a
          // failed write leaves it where it was.
          const on = read(session);
          return <Toggle key={label} title={label} hint={hint} on={on} onChange={() => save(write(session, !on))} />;
        })}
      </Framed>
      <View style={s.color}>
        <Text style={s.title}>Cor padrão da escrita</Text>
        <Paragraph>Suas mensagens já saem com esta cor de texto e de fundo.</Paragraph>
      </View>
      <ColorCard
        fg={session.writeColor()}
        bg={session.writeBackground()}
        onChange={(fg, bg) => save(session.setWriteColor(fg, bg))}
      />
    </>
  );
}

const makeStyles = styles((t) => ({
  color: { gap: 2 },
  title: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
}));
