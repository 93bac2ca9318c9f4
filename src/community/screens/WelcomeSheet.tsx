/*
 * Shows how a channel receives newcomers, and lets those with permission change it. The settings
 * are read once on opening, and that snapshot is both the start of the form and the measure of
 * what has changed. Editing keeps the text as typed and derives cleaned copies on every render:
 * the copies go to the preview and to the session, the typed text stays in the fields. A
 * successful save closes the sheet; a failed one keeps the form and shows the error.
 */
import { useState } from 'react';
import {
  cleanWelcome,
  cleanWelcomeMessages,
  WELCOME_MESSAGE_MAX,
  WELCOME_MESSAGES_MAX,
  WELCOME_MODE_HINT,
  WELCOME_MODE_LABEL,
  WELCOME_MODES,
  WELCOME_NICK_HINT,
  WELCOME_RULE_MAX,
  WELCOME_RULES_MAX,
  WELCOME_TEXT_MAX,
  type Welcome,
  type WelcomeMode,
  welcomePreview,
  welcomeSettingsChanged,
  welcomeSummary,
} from '../../channels/welcome';
import { closing } from '../../ui/ask';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { Note } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';
import { Buttons, Choices, type CreationProps, FormSheet, SendBtn } from './form';
import { TextRows } from './TextRows';
import { BotPreview, Preview } from './WelcomePreview';

const MODES = WELCOME_MODES.map((value) => ({ value, label: WELCOME_MODE_LABEL[value] }));

/**
 * Stored settings and form share this shape, so they can be compared directly. The card and the
 * plain bot message use text and the random mode uses messages; both are kept side by side, so
 * switching modes back and forth loses nothing.
 */
interface Settings extends Welcome {
  mode: WelcomeMode;
  messages: string[];
}

interface Props extends CreationProps {
  name: string;
  /** As they were when the sheet opened. */
  stored: Settings;
}

/** How a channel receives newcomers; whoever may not change that sees the card as it is. */
export default function WelcomeSheet(props: CreationProps) {
  const { app, roomId } = props;
  const name = useSession(app.session, (of) => of.room(roomId)?.name ?? 'canal');
  const mayEdit = useSession(app.session, (of) => of.canEditChannel(roomId));
  // Held in state and not read through useSession, so a change that arrives while the sheet is
  // open moves neither the form nor what it is compared with. The function form makes the read
  // happen only on mount.
  const [stored] = useState((): Settings => {
    const { welcome, items, welcomeMode, welcomeMessages } = app.session.channelRules(roomId);
    return { text: welcome, rules: items, mode: welcomeMode, messages: welcomeMessages };
  });
  // This is one of the two components below, not the View of React Native. The permission is read
  // live: if it changes while the sheet is open, React mounts the other component, and a form
  // mounted anew starts from the stored settings.
  const View = mayEdit ? Editing : Reading;
  return <View {...props} name={name} stored={stored} />;
}

/**
 * The const assertion keeps the icon a literal type, so the result can be spread into FormSheet by
 * both components.
 */
const headOf = (name: string) =>
  ({ icon: 'sparkles', title: 'Boas-vindas', sub: `Mensagem e regras para quem entra em #${name}` }) as const;

function Editing({ app: { session }, roomId, name, stored, onClose }: Props) {
  const [form, setForm] = useState(stored);
  // Stands in for the random source of the preview, so the message drawn stays put while the user
  // types; calling Math.random there would draw again on every render. Only the redraw button
  // changes it.
  const [seed, setSeed] = useState(0.1);
  const { busy, error, run, clear } = useAction();
  const { mode } = form;
  // The fields are bound to the form and not to these copies, so cleaning never alters text under
  // the cursor. The message counter uses the cleaned list, while the rule counter uses the rows as
  // they stand.
  const { text, rules } = cleanWelcome(form);
  const messages = cleanWelcomeMessages(form.messages);
  // Decides both whether saving is enabled and whether closing the sheet asks first.
  const isChanged = welcomeSettingsChanged(stored, form);

  // Merges just the given fields into the latest form and clears the error of an earlier save,
  // which no longer fits what is shown.
  const change = (fields: Partial<Settings>) => {
    setForm((before) => ({ ...before, ...fields }));
    clear();
  };
  const save = async () => {
    // All four settings are sent whatever the mode, so messages written for the random mode are
    // stored even when another mode is chosen.
    const write = () => session.setWelcome(roomId, { text, rules, mode, messages });
    if (await run(write, 'Não deu para salvar agora.')) onClose();
  };

  // "Cancelar" calls onClose directly, while the sheet's own closing goes through the question
  // about unsaved changes.
  const foot = (
    <>
      <Outcome error={error} />
      <Note live>{welcomeSummary(stored, form)}</Note>
      <Buttons>
        <Botao label="Cancelar" onPress={onClose} />
        <SendBtn
          flex
          label="Salvar"
          busyLabel="Salvando…"
          icon="check"
          busy={busy}
          disabled={!isChanged}
          onPress={save}
        />
      </Buttons>
    </>
  );
  return (
    <FormSheet {...headOf(name)} onClose={closing(isChanged && !busy && 'Descartar as mudanças?', onClose)} foot={foot}>
      <Choices
        label="Como o bot recebe quem entra"
        options={MODES}
        value={mode}
        onChange={(next) => change({ mode: next })}
      >
        <Note>{WELCOME_MODE_HINT[mode]}</Note>
      </Choices>
      {mode === 'random' ? (
        <TextRows
          numbered
          label={`Mensagens (${messages.length} de ${WELCOME_MESSAGES_MAX})`}
          noun="Mensagem"
          placeholder="Ex.: Chegou {nick}! Puxa uma cadeira."
          texts={form.messages.length ? form.messages : ['']}
          onChange={(texts) => change({ messages: texts })}
          most={WELCOME_MESSAGES_MAX}
          maxLength={WELCOME_MESSAGE_MAX}
        />
      ) : (
        <Labelled label={mode === 'card' ? 'Mensagem' : 'Mensagem do bot'}>
          <Field
            label="Mensagem de boas-vindas"
            placeholder="Diga oi para quem chega: do que o canal trata, como participar…"
            value={form.text}
            onChangeText={(typed) => change({ text: typed })}
            maxLength={WELCOME_TEXT_MAX}
            multiline
            autoCapitalize="sentences"
          />
        </Labelled>
      )}
      {mode !== 'card' && <Note>{WELCOME_NICK_HINT}</Note>}
      <TextRows
        numbered
        label={`Regras (${form.rules.length} de ${WELCOME_RULES_MAX})`}
        noun="Regra"
        texts={form.rules}
        onChange={(texts) => change({ rules: texts })}
        most={WELCOME_RULES_MAX}
        maxLength={WELCOME_RULE_MAX}
      />
      <Note>
        Mudar a mensagem ou as regras faz todo mundo aceitar de novo. A mensagem fica no estado do canal, que não é
        cifrado: o servidor vê, como o tópico.
      </Note>
      <Labelled label="PRÉVIA">
        {mode !== 'card' && (
          <BotPreview
            text={welcomePreview(mode, text, messages, session.myName() || 'Ana', () => seed)}
            onDraw={mode === 'random' ? () => setSeed(Math.random()) : undefined}
          />
        )}
        {(mode === 'card' || rules.length > 0) && (
          <Preview name={name} text={mode === 'card' ? text : ''} rules={rules} />
        )}
      </Labelled>
    </FormSheet>
  );
}

function Reading({ name, stored: { mode, text, rules }, onClose }: Props) {
  // The text belongs to the card only in "card" mode; otherwise it is left out and just the rules
  // can fill the card. So a "random" channel with two rules shows a card with those rules, and one
  // without rules shows the paragraph instead of an empty card.
  const onCard = mode === 'card' ? text : '';
  const foot = (
    <>
      <Note>Só quem cuida do canal muda a mensagem e as regras.</Note>
      <Botao label="Fechar" onPress={onClose} />
    </>
  );
  return (
    <FormSheet {...headOf(name)} height="auto" onClose={onClose} foot={foot}>
      {onCard || rules.length ? (
        <Labelled label="QUEM ENTRA VÊ">
          <Preview name={name} text={onCard} rules={rules} />
        </Labelled>
      ) : (
        <Paragraph>Este canal ainda não tem mensagem de boas-vindas.</Paragraph>
      )}
    </FormSheet>
  );
}
