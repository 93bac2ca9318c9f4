/*
 * Offers what can be done with one message: quick reactions, a list of actions and a picker for
 * reminders. lineActions decides which actions apply and in which order, and the table of rows
 * says how each looks and what it does. Actions that lead elsewhere close the sheet first, while
 * those that may fail here run through act, which keeps their error in view. The picker takes the
 * place of the list and gives way to it again once a reminder is made, with a note that says when
 * it is due.
 */
import { useState } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { shortWhen } from '../../base/dates';
import { ignore } from '../../base/ignore';
import { preview } from '../../base/strings';
import { agendaWhenLabel, reminderBody, reminderTextFor } from '../../notify/agenda';
import { QuandoLista } from '../../notify/screens/QuandoLista';
import { copyText } from '../../platform/clipboard';
import { answeredText } from '../../session/lines/answeredText';
import type { ChatLine } from '../../session/records';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { bareReaction } from '../../text/conversation';
import { Outcome } from '../../ui/Outcome';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles } from '../../ui/theme';
import { isSent, type LineAction, lineActions } from '../lineActions';
import type { MenuRecord } from '../menuItem';
import type { RowContext } from '../rowContext';
import { useMenuAction } from '../services/useMenuAction';
import { ActionRow } from './ActionRow';

interface Props {
  c: RowContext;
  /** The sheet is open while there is a line. */
  line: ChatLine | null;
  onClose(): void;
  /**
   * Without it the sheet has no row for replying.
   */
  onReply?(line: ChatLine): void;
  /** Offers the line's thread. */
  thread?: boolean;
}

/** The action sheet of one line of a conversation. */
export const MessageSheet = ({ line, ...props }: Props) => line && <OpenSheet key={line.id} line={line} {...props} />;

/**
 * Keyed by the line's id, so for another line all of the state below starts afresh. A deletion
 * armed for one message can't carry over to the next.
 */
function OpenSheet({ c, line, onClose, onReply, thread = true }: Props & { line: ChatLine }) {
  const s = useStyles(makeStyles);
  const [removing, setRemoving] = useState(false);
  const [reminding, setReminding] = useState(false);
  const [note, setNote] = useState('');
  const { busy, error, act } = useMenuAction(onClose);
  const { app, roomId, openPerson } = c;
  const { session, api } = app;
  const { id, sender, senderName } = line;

  // Builds a handler and runs nothing yet. The sheet is closed before the next step, so that
  // whatever this opens doesn't compete with it; a failure in that step has no place to show here.
  const leave = (next: () => void) => () => {
    onClose();
    next();
  };
  // Called by the picker and not through act, so success leaves the sheet open to show the note.
  // If the request is rejected, the lines after it don't run: the picker stays and the rejection
  // goes back to its caller.
  const remind = async (at: number, monthly: boolean) => {
    // What people say in an encrypted room stays out of the product API.
    const text = reminderTextFor(senderName, c.encrypted ? undefined : answeredText(line));
    await api.createReminder(reminderBody({ at, text, room_id: roomId, event_id: id }, monthly));
    setNote(
      `Vou te lembrar ${agendaWhenLabel(at, session.serverNow())}${monthly ? ' e todo mês' : ''}, na Caixa de entrada.`,
    );
    setReminding(false);
  };

  // Record demands an entry for each LineAction, so a new action doesn't compile until it has a
  // row here. Rows are built whether or not they are offered; one that is false or undefined, such
  // as the thread row when thread is false, is skipped when drawn.
  const rows: Record<LineAction, MenuRecord | false | undefined> = {
    reply: onReply && { label: 'Responder', icon: 'reply', onPress: leave(() => onReply(line)) },
    copy: {
      label: 'Copiar',
      icon: 'copy',
      // Copies the same text that the head of the sheet previews, but in full.
      onPress: () => act(() => copyText(answeredText(line)), 'Não deu para copiar.'),
    },
    remind: {
      label: 'Lembrar-me',
      icon: 'bell',
      // Drops the note of an earlier reminder, which would otherwise show again if the user goes
      // back without picking a time.
      onPress: () => {
        setNote('');
        setReminding(true);
      },
    },
    thread: thread && {
      label: 'Abrir fio',
      icon: 'msg',
      // A reply to a line that isn't loaded shows in the room itself, but still belongs to that line's thread.
      onPress: leave(() => c.openThread(line.replyTo?.id ?? id)),
    },
    person: openPerson && {
      label: `Opções de ${senderName}`,
      icon: 'user',
      onPress: leave(() => openPerson(sender, senderName)),
    },
    report: {
      label: 'Denunciar mensagem',
      icon: 'flag',
      danger: true,
      onPress: leave(() => app.report({ kind: 'message', roomId, eventId: id, userId: sender, name: senderName })),
    },
    block: {
      label: `Bloquear ${senderName}`,
      icon: 'block',
      danger: true,
      onPress: () => act(() => session.setBlocked(sender, true), 'Não deu para bloquear.'),
    },
    resend: { label: 'Tentar enviar de novo', icon: 'send', onPress: leave(() => session.resend(roomId, id)) },
    remove: {
      label: removing ? 'Toque de novo para apagar (não dá para desfazer)' : 'Apagar',
      icon: 'trash',
      danger: true,
      // The first press arms the row, which changes its label, and the second deletes. It stays
      // armed for as long as the sheet is open on this line.
      onPress: () =>
        removing ? act(() => session.removeMessage(roomId, id), 'Não deu para apagar.') : setRemoving(true),
    },
  };
  // Asked of the session at each render, so the offer follows the state of that moment.
  const offered = lineActions(line, {
    isOwn: sender === c.me,
    isBlocked: session.hasBlocked(sender),
    canRemove: session.canRemove(roomId, line),
  });
  // The key mounts a new ScrollView when the picker opens or closes, so each starts at the top.
  // Reactions are left out for a line that isn't sent or was removed, and in the rooms that
  // ehSalaExterna picks out.
  return (
    <Sheet open onClose={onClose} label={`Mensagem de ${senderName}`} height="auto">
      <View style={s.head}>
        <Text numberOfLines={1} style={s.author}>
          {senderName} <Text style={s.time}>{shortWhen(line.ts)}</Text>
        </Text>
        <Text numberOfLines={2} style={s.preview}>
          {preview(answeredText(line))}
        </Text>
      </View>
      <ScrollView key={String(reminding)} keyboardShouldPersistTaps="handled" style={s.page}>
        {reminding ? (
          <View style={s.picker}>
            <QuandoLista
              session={session}
              repetir
              tipo="lembrete"
              confirmar="Lembrar"
              onPick={remind}
              onBack={() => setReminding(false)}
            />
          </View>
        ) : (
          <>
            {isSent(line) && !line.removed && !ehSalaExterna(roomId) && (
              <QuickReactions c={c} line={line} onClose={onClose} />
            )}
            {offered.map((action) => {
              // The assertion on onPress holds because each row in the table sets one. Keep that
              // when adding a row.
              const item = rows[action];
              return item && <ActionRow key={action} item={item} disabled={busy} onPress={item.onPress!} />;
            })}
            <View style={s.outcome}>
              <Outcome error={error} note={note} />
            </View>
          </>
        )}
      </ScrollView>
    </Sheet>
  );
}

const QUICK = ['👍', '❤️', '😂'];

function QuickReactions({ c, line, onClose }: Pick<Props, 'c' | 'onClose'> & { line: ChatLine }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.reactions}>
      {QUICK.map((emoji) => {
        // Both sides pass through bareReaction, so that variants it evens out count as the same
        // emoji. A line without reactions gives undefined, which reads as not mine.
        const isMine = line.reactions?.some(({ key, mine }) => mine && bareReaction(key) === bareReaction(emoji));
        return (
          <Pressable
            key={emoji}
            role="button"
            aria-label={`${isMine ? 'Tirar a reação' : 'Reagir com'} ${emoji}`}
            onPress={() => {
              // The same call serves for adding and for taking back; just the label differs. The
              // sheet closes without waiting, so the outcome isn't reported here.
              ignore(c.app.session.react(c.roomId, line.id, emoji));
              onClose();
            }}
            style={({ pressed }) => [s.reaction, isMine && s.mine, pressed && s.pressed]}
          >
            <Text style={s.emoji}>{emoji}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The mine style appends 33 to the theme colour as its alpha, 51 of 255 or 20%. That works while
 * the colour is written as six hex digits.
 */
const makeStyles = styles((t) => ({
  head: { gap: 2, paddingHorizontal: 20, paddingTop: 4, paddingBottom: 12 },
  author: { fontFamily: t.font, fontSize: 16, fontWeight: '700', color: t.fg },
  time: { fontSize: 12.5, fontWeight: '400', color: t.mf },
  preview: { fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.mf },
  page: { flexGrow: 0, flexShrink: 1, maxHeight: 560 },
  picker: { paddingHorizontal: 20, paddingBottom: 12 },
  reactions: { flexDirection: 'row', gap: 12, paddingHorizontal: 20, paddingBottom: 12 },
  reaction: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 48,
    height: 48,
    borderRadius: 24,
    backgroundColor: t.sec,
  },
  mine: { backgroundColor: `${t.pr}33`, borderWidth: 1, borderColor: t.prt },
  pressed: { opacity: 0.7 },
  emoji: { fontSize: 23 },
  outcome: { paddingHorizontal: 20, paddingTop: 8 },
}));
