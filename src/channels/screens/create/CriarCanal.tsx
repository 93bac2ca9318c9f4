/*
 * Holds the whole form for a new channel, checks it, creates the channel and opens it. The parts
 * of the form share one state and one function for changes, while this screen looks up whether the
 * name is taken. Creation has three ends: an error, which leaves the form for another try; a
 * channel that was made but lacks some settings, which is reported here with a button to open it;
 * and full success, which goes straight to the room.
 */
import { useContext, useState } from 'react';
import { ScrollView, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { VincularRede } from '../../../irc/screens/VincularRede';
import { podeVincular } from '../../../irc/services/podeVincular';
import { normalizeChannel } from '../../../text/nick';
import { Botao } from '../../../ui/Botao';
import { Hint } from '../../../ui/form/rows';
import { Outcome } from '../../../ui/Outcome';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { TellLate, useAction } from '../../../ui/useAction';
import { useIsShown } from '../../../ui/useIsShown';
import { useSession } from '../../../ui/useSession';
import { blankChannelForm, type ChannelForm, newChannelError, TOPIC_MAX, topicExcess } from '../../creation';
import { createChannel } from '../../services/createChannel';
import { useLookup } from '../../services/useLookup';
import { Basics, Place } from './Basics';
import { Contents, Entry, Kinds, Modes } from './Choices';

const NAME_PAUSE_MS = 350;

/** One form for all that a new channel begins with. */
export default function CriarCanal({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const [form, setForm] = useState(blankChannelForm);
  // Set when the channel exists but some of its settings could not be applied. The user then stays
  // here to read the report instead of being taken to the room.
  const [incomplete, setIncomplete] = useState<{ roomId: string; report: string }>();
  const { busy, error, run, clear } = useAction();
  // The button that opens an incomplete channel waits until the session knows its room.
  const isHere = useSession(app.session, (of) => !!incomplete && !!of.room(incomplete.roomId));
  const isShown = useIsShown();
  const tellLate = useContext(TellLate);
  const name = normalizeChannel(form.name);
  const [asked, setAsked] = useState('');
  // The name being created isn't looked up: after a failed try it may be taken by the user's own new channel.
  const taken = useLookup(name === asked ? '' : name, (wanted) => app.session.channelTaken(wanted), NAME_PAUSE_MS);

  // Merges into the latest form rather than the rendered one, so that two changes in a row both
  // survive. Only an edit of the name or the CEP clears the messages; after any other change the
  // error or the report stays in sight.
  const change = (fields: Partial<ChannelForm>) => {
    setForm((before) => ({ ...before, ...fields }));
    if (!('name' in fields || 'cep' in fields)) return;
    clear();
    setIncomplete(undefined);
  };
  const open = (roomId: string) => {
    app.nav.back();
    app.nav.openRoom(roomId);
  };
  const create = () =>
    run(async () => {
      // The first problem found is thrown, so `run` shows it like any other failure and nothing is
      // sent. An excess of 0 is falsy and lets the topic through.
      const wrong = newChannelError(form) ?? (topicExcess(form.topic) && `Tópico: até ${TOPIC_MAX} letras.`);
      if (wrong) throw new Error(wrong);
      // Comes after the checks and before the request. A form that fails the checks thus keeps its
      // lookup, and the name stops being looked up just as its channel starts to exist.
      setAsked(name);
      const { roomId, problems } = await createChannel(app, form);
      const report = `Canal criado, mas faltou aplicar: ${problems.join('; ')}`;
      // The user has left the screen, so it must not navigate. Only a report of problems is worth
      // telling them elsewhere; a full success ends silently.
      if (!isShown()) return problems.length && tellLate(report);
      if (problems.length) setIncomplete({ roomId, report });
      else open(roomId);
    });

  const part = { form, onChange: change };
  // An unanswered lookup does not block creation: only a name known to be taken does, or one with
  // nothing left after normalizing.
  const disabled = !name || taken === true;
  return (
    <View style={s.page}>
      <TopBar
        title="Criar canal"
        backIcon="x"
        backLabel="Cancelar"
        onBack={app.nav.back}
        right={
          <Botao small primary label="Criar" name="Criar canal" busy={busy} disabled={disabled} onPress={create} />
        }
      />
      {/* Outside the scrolling form, so that the error is in sight of both "Criar" buttons. */}
      {!!(error || incomplete) && (
        <View style={s.error}>
          <Outcome error={error || incomplete?.report} />
          {incomplete && isHere && <Botao small label="Abrir o canal" onPress={() => open(incomplete.roomId)} />}
        </View>
      )}
      <ScrollView keyboardShouldPersistTaps="handled">
        <Hint>
          Você entra como operador (@). Para virar Founder (~) e o canal não sumir quando todos saírem, registre depois
          pelo menu do canal.
        </Hint>
        <Basics {...part} taken={taken} />
        <Place {...part} api={app.api} />
        <Kinds {...part} />
        <Entry {...part} />
        <Contents {...part} />
        <Modes {...part} />
        {podeVincular() && <VincularRede api={app.api} onPick={(link) => change({ link })} />}
        <View style={s.create}>
          <Botao
            primary
            icon="plus"
            label="Criar canal"
            busy={busy}
            busyLabel="Criando…"
            disabled={disabled}
            onPress={create}
          />
        </View>
      </ScrollView>
    </View>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
  error: {
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  create: { margin: 16, marginVertical: 24 },
}));
