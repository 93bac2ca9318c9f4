/*
 * Turns what is typed for one tool into the fields of a sticker. The table gives each tool its
 * title and main field, and the sheet adds the parts a poll, a countdown, a slider or a mention
 * needs. On every render the input is turned into `sticker`, which is falsy while incomplete and
 * so disables the button. Pressing it passes the fields to `onAdd`, and the caller closes the
 * sheet. A mention skips the button: a tap on a person adds it directly.
 */
import { useState } from 'react';
import { Pressable, Text, type TextInputProps, View } from 'react-native';
import { text } from '../../../base/json';
import { useContacts } from '../../../people/services/useContacts';
import type { ChatSession } from '../../../session/ChatSession';
import type { Contact } from '../../../session/people/contacts';
import { displayNameOr } from '../../../text/conversation';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { EmptyList } from '../../../ui/EmptyList';
import { Field } from '../../../ui/form/controls';
import { ListRow } from '../../../ui/ListRow';
import { Outcome } from '../../../ui/Outcome';
import { Paragraph } from '../../../ui/Paragraph';
import { SheetPage } from '../../../ui/SheetPage';
import { styles, useStyles } from '../../../ui/theme';
import type { StoryOverlay } from '../../posts';
import { STICKER_TEXT_MAX, STORY_SLIDER_EMOJIS, storyStickerError } from '../../stories';
import {
  cleanTag,
  POLL_ANSWER_MAX,
  peopleToMention,
  pollOverlay,
  type StickerFields,
  type StickerType,
} from '../../storyOverlays';
import { QuandoCampo } from './QuandoCampo';

/**
 * GIFs have a sheet of their own, and 'text' has no tool here.
 */
type Tool = Exclude<StickerType, 'gif' | 'text'>;

/** Each tool's title, its main field and the hint below. */
const SHEETS: Record<Tool, { title: string; label: string; hint?: string } & TextInputProps> = {
  mention: {
    title: 'Marcar alguém',
    label: 'Buscar pessoa',
    placeholder: 'Buscar entre amigos e contatos',
    autoCapitalize: 'none',
  },
  hashtag: {
    title: 'Hashtag',
    label: 'Hashtag',
    placeholder: '#assunto',
    maxLength: 51,
    autoCapitalize: 'none',
    hint: 'Quem vê o story toca e vê as publicações com essa hashtag.',
  },
  music: {
    title: 'Música',
    label: 'Música',
    placeholder: 'Nome da música e artista',
    maxLength: STICKER_TEXT_MAX,
    hint: 'Vira uma etiqueta com o nome; tocar o áudio no story ainda não está pronto.',
  },
  poll: {
    title: 'Enquete',
    label: 'Pergunta da enquete',
    placeholder: 'Qual é a pergunta?',
    maxLength: STICKER_TEXT_MAX,
  },
  question: {
    title: 'Caixa de perguntas',
    label: 'Pergunta',
    placeholder: 'Pergunte alguma coisa',
    maxLength: STICKER_TEXT_MAX,
    hint: 'Quem vê responde no story e só você lê as respostas. Uma por story.',
  },
  countdown: {
    title: 'Contagem regressiva',
    label: 'Título da contagem',
    placeholder: 'Título (ex.: Show de sábado)',
    maxLength: 40,
  },
  slider: {
    title: 'Controle de emoji',
    label: 'Pergunta do controle',
    placeholder: 'Pergunta (opcional)',
    maxLength: 60,
    autoFocus: false,
    hint: 'Quem vê arrasta o emoji e você vê a média. Um por story.',
  },
};

interface Props {
  session: ChatSession;
  /** The sheet is open while there is one. */
  tool?: Tool;
  /**
   * Read only to warn that a new poll replaces the one already there.
   */
  layers: StoryOverlay[];
  onClose(): void;
  /**
   * The caller has to close the sheet too; the inputs are already being cleared by then.
   */
  onAdd(type: Tool, fields: StickerFields): void;
}

/** Makes one sticker. All but the main text stays while the sheet is closed. */
export function ToolSheet({ session, tool, layers, onClose, onAdd }: Props) {
  const s = useStyles(makeStyles);
  // The main field, shared by all tools: search text, tag, question or title, depending on which
  // is open.
  const [typed, setTyped] = useState('');
  const [first, setFirst] = useState('');
  const [second, setSecond] = useState('');
  // Null until the typed date is valid. It outlives the sheet, so a countdown opened again shows
  // the last time, formatted anew by QuandoCampo.
  const [at, setAt] = useState<number | null>(null);
  const [emoji, setEmoji] = useState<string>(STORY_SLIDER_EMOJIS[0]);
  // Must stay below the hooks, which have to run in the same order on every render. Returning null
  // keeps the component mounted, and with it the state.
  if (!tool) return null;

  // What is left in `field` is spread after the defaults of the main field and so wins: the slider
  // turns autofocus off, mention and hashtag turn capitals off.
  const { title, hint, ...field } = SHEETS[tool];
  const text = typed.trim();
  const tag = cleanTag(typed);
  // Checked only once the countdown has both a title and a time, so a half-filled form shows no
  // error. The message also keeps `sticker` falsy below.
  const lateOrEarly = tool === 'countdown' && text && at ? storyStickerError([{ type: tool, text, at }]) : '';
  // All entries are worked out on each render and then one is picked, so `pollOverlay` must cope
  // with half-typed answers even when another tool is open. A countdown titled "Show" without a
  // date gives null and a disabled button. The slider is an object even with empty text, as its
  // question is optional.
  const sticker = {
    mention: false as const,
    hashtag: tag && { text: tag, tag },
    music: text && { text },
    poll: text && pollOverlay(text, first, second),
    question: text && { text },
    countdown: text && at && !lateOrEarly && { text, at },
    slider: { text, emoji },
  }[tool];

  // Clears the texts, including the poll's answers, but leaves the time and the emoji for the next
  // sticker. `fields` was built beforehand, so clearing doesn't touch it.
  const add = (fields: StickerFields) => {
    for (const set of [setTyped, setFirst, setSecond]) set('');
    onAdd(tool, fields);
  };
  const finish = () => sticker && add(sticker);
  // Closing without adding drops just the main text, since the next tool would otherwise open with
  // it. A poll's answers stay.
  const close = () => {
    setTyped('');
    onClose();
  };
  const answer = { maxLength: POLL_ANSWER_MAX, autoCapitalize: 'sentences', style: s.half } as const;

  return (
    <SheetPage open title={title} height={tool === 'mention' ? '70%' : 'auto'} onClose={close}>
      <Field autoFocus autoCapitalize="sentences" {...field} value={typed} onChangeText={setTyped} />
      {tool === 'mention' && <People session={session} typed={typed} onPick={add} />}
      {tool === 'poll' && (
        <>
          <View style={s.row}>
            <Field {...answer} label="Primeira resposta" placeholder="Sim" value={first} onChangeText={setFirst} />
            <Field {...answer} label="Segunda resposta" placeholder="Não" value={second} onChangeText={setSecond} />
          </View>
          {layers.some(({ type }) => type === 'poll') && (
            <Paragraph>Só uma enquete por story: esta troca a anterior.</Paragraph>
          )}
        </>
      )}
      {tool === 'countdown' && <QuandoCampo label="Termina em" value={at} onChange={setAt} />}
      {tool === 'slider' && (
        <View role="radiogroup" aria-label="Emoji" style={[s.row, s.emojis]}>
          {STORY_SLIDER_EMOJIS.map((choice) => (
            <Pressable
              key={choice}
              role="radio"
              aria-label={`Emoji ${choice}`}
              aria-checked={choice === emoji}
              onPress={() => setEmoji(choice)}
              style={[s.emoji, choice === emoji && s.chosen]}
            >
              <Text style={s.face}>{choice}</Text>
            </Pressable>
          ))}
        </View>
      )}
      {hint && <Paragraph>{hint}</Paragraph>}
      <Outcome error={lateOrEarly} />
      {tool !== 'mention' && <Botao primary label="Pôr no story" disabled={!sticker} onPress={finish} />}
    </SheetPage>
  );
}

/** Friends first, then whoever shares a room. */
function everybody(session: ChatSession, contacts: Contact[]): { id: string; name: string }[] {
  const { client } = session;
  // A set, so that contacts who are also friends can be left out below. Each person then appears
  // once, which the list's keys rely on. A friend the client has no user for still gets a name
  // through `displayNameOr`.
  const friends = new Set(session.friends());
  return [
    ...[...friends].map((id) => ({ id, name: displayNameOr(id, text(client.getUser(id)?.rawDisplayName)) })),
    ...contacts.filter(({ id }) => !friends.has(id)),
  ];
}

/**
 * A component of its own, so the contacts are gathered only while the mention sheet is open.
 */
function People({
  session,
  typed,
  onPick,
}: {
  session: ChatSession;
  typed: string;
  /**
   * Receives the name as the sticker's text and the id as its user. In the sheet this is `add`, so
   * one tap finishes the mention.
   */
  onPick(fields: StickerFields): void;
}) {
  const found = peopleToMention(everybody(session, useContacts(session, 120)), typed);
  if (!found.length) return <EmptyList text="Ninguém com esse nome entre seus amigos e contatos." />;
  return (
    <View>
      {found.map(({ id, name }) => (
        <ListRow
          key={id}
          lead={<Avatar id={id} name={name} size={34} />}
          title={name}
          name={`Marcar ${name}`}
          onPress={() => onPick({ text: name, user: id })}
        />
      ))}
    </View>
  );
}

/**
 * The transparent border on each emoji takes the same room as the coloured one, so choosing
 * doesn't shift the row. On a narrow screen the emojis shrink and `aspectRatio` keeps them round.
 */
const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', gap: 8 },
  half: { flex: 1, minWidth: 0 },
  emojis: { justifyContent: 'space-between', gap: 2 },
  emoji: {
    alignItems: 'center',
    justifyContent: 'center',
    flexShrink: 1,
    width: 41,
    aspectRatio: 1,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: 99,
    backgroundColor: t.sec,
  },
  chosen: { borderColor: t.pr },
  face: { fontSize: 20, color: t.fg },
}));
