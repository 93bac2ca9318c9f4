/*
 * Tells a user who is out of a room what happened and what can be done, with a button to close the
 * room and, if allowed, one to return. A return runs as an action whose failure is shown above the
 * buttons. If the refusal asks for a channel key, a field appears, and joining from it repeats the
 * same action with the typed key.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { keyRefusal, needsChannelKey } from '../../channels/channelTexts';
import { ChannelKeyField } from '../../channels/screens/discover/ChannelKeyField';
import type { RoomEntry } from '../../session/records';
import { Btn } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { wayBack, whatHappened } from '../leftTexts';

/** Takes the composer's place after the user was kicked or banned from a room. */
export function LeftBar({ app: { session, nav }, room }: { app: AppContext; room: RoomEntry }) {
  const s = useStyles(makeStyles);
  const { busy, error, run } = useAction();
  const [key, setKey] = useState('');
  // Never set back, so the field stays in place through further attempts.
  const [asksKey, setAsksKey] = useState(false);
  const { id, name, left } = room;
  // Stands below the hooks because React needs the same hooks called at each render, also when
  // there is nothing to show.
  if (!left) return null;
  // The first attempt sends an empty key. A refusal over the key opens the field and is thrown
  // again with a text that depends on the key tried; if it were swallowed, run would see a
  // success. Other failures pass unchanged.
  const enter = async () => {
    try {
      await session.returnTo(id, key);
    } catch (failure) {
      if (!needsChannelKey(refusalOf(failure))) throw failure;
      setAsksKey(true);
      throw new Error(keyRefusal(key));
    }
  };
  const comeBack = () => run(enter, 'não deu para voltar');
  // Doesn't wait for the session: the room is left on the screen at once, whatever comes of the
  // call.
  const close = () => {
    ignore(session.closeLeft(id));
    nav.closeRoom(id);
  };
  return (
    <View style={s.bar}>
      <Text style={s.what}>{whatHappened(room, left)}</Text>
      <Text style={s.next}>{wayBack(room, left)}</Text>
      {asksKey && <ChannelKeyField name={name} value={key} onChange={setKey} onJoin={comeBack} />}
      <Outcome error={error} />
      <View style={s.buttons}>
        {left.canReturn && <Btn kind="p" label={busy ? 'Voltando…' : 'Retornar'} disabled={busy} onPress={comeBack} />}
        <Btn label="Fechar" onPress={close} />
      </View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    gap: 6,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  what: { fontFamily: t.font, fontSize: 14, lineHeight: 20, fontWeight: '700', color: t.fg },
  next: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8, marginTop: 4 },
}));
