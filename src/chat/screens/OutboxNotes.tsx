/*
 * Lists, for one composer's outbox, the parcels that failed, the note of the latest one under way
 * and the last error. It reads the outbox's state through a cell and writes nothing to it
 * directly: retrying and dropping are calls on the outbox. An error about being silenced is
 * treated apart, as its text is taken anew from the session while it is shown.
 */
import { Pressable, Text, View } from 'react-native';
import { MINUTE } from '../../base/calendar';
import { SILENCED, silenced } from '../../session/messages/messageActions';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { useClock } from '../../ui/useClock';
import { useSession } from '../../ui/useSession';
import type { Outbox, Parcel } from '../services/outbox';

/** The state of a composer's uploads: those that failed, with a retry, the one in progress, and the last error. */
export function OutboxNotes({ outbox }: { outbox: Outbox }) {
  const s = useStyles(makeStyles);
  const { sending, unsent, error } = useCell(outbox.state);
  // The kind of error is recognised by how its text begins, so a message about a silence must
  // start with SILENCED.
  const isSilence = error.startsWith(SILENCED);
  // A silence may be lifted, or its time run out, while the composer still tells of it.
  useClock(MINUTE, isSilence);
  // For a silence the stored text serves only as a sign, and the wording comes from the session's
  // present state. When that gives an empty result, the alert disappears although the outbox still
  // holds the error.
  const shown = useSession(outbox.session, (of) => (isSilence ? silenced(of, outbox.roomId) : error));
  // Of several parcels under way the last is named. Its note is announced politely, while an error
  // interrupts a screen reader.
  return (
    <>
      {unsent.map((parcel, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have no state, and parcels no name
        <Unsent key={place} outbox={outbox} parcel={parcel} />
      ))}
      {sending.length > 0 && (
        <Text role="status" accessibilityLiveRegion="polite" numberOfLines={1} style={s.note}>
          {sending.at(-1)!.note}
        </Text>
      )}
      {!!shown && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={[s.note, s.error]}>
          {shown}
        </Text>
      )}
    </>
  );
}

/**
 * Rows are keyed by position, so after a drop the next parcel takes over the row. State kept in
 * here would end up with the wrong parcel.
 */
function Unsent({ outbox, parcel }: { outbox: Outbox; parcel: Parcel }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // A parcel that is too large gets no retry, since the same content would be too large again; it
  // can still be dropped.
  const { icon, text, drop } = parcel.unsent;
  return (
    <View style={s.row}>
      <Icon n={icon} s={18} c={t.de} />
      <Text numberOfLines={2} style={s.text}>
        {text}
      </Text>
      {!parcel.isTooLarge && (
        <Pressable
          role="button"
          onPress={() => outbox.send(parcel)}
          style={({ pressed }) => [s.send, pressed && s.pressed]}
        >
          <Text style={s.label}>Enviar de novo</Text>
        </Pressable>
      )}
      <IconBtn n="trash" label={drop} color={t.de} onPress={() => outbox.drop(parcel)} />
    </View>
  );
}

/**
 * The error style is laid over note and changes just its colour.
 */
const makeStyles = styles((t) => ({
  note: {
    paddingHorizontal: 16,
    paddingVertical: 6,
    fontFamily: t.font,
    fontSize: 13,
    lineHeight: 18,
    color: t.mf,
    backgroundColor: t.card,
  },
  error: { color: t.de },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingLeft: 14,
    paddingRight: 8,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, color: t.fg },
  send: {
    justifyContent: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  pressed: { opacity: 0.7 },
  label: { fontFamily: t.font, fontSize: 13, fontWeight: '700', color: t.fg },
}));
