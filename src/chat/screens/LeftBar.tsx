import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import type { LeftInfo, RoomEntry } from '../../session/records';
import { roomLabel } from '../../text/conversation';
import { Outcome } from '../../ui/Outcome';
import { Btn } from '../../ui/settings/controls';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';

/** Stands in the place of the composer after somebody took the user out of a room. */
export function LeftBar({ app: { session, nav }, room }: { app: AppContext; room: RoomEntry }) {
  const s = useStyles(makeStyles);
  const { busy, error, run } = useAction();
  const { id, left } = room;
  if (!left) return null;
  const close = () => {
    ignore(session.closeLeft(id));
    nav.back();
  };
  return (
    <View style={s.bar}>
      <Text style={s.what}>{whatHappened(left, roomLabel(room))}</Text>
      <Text style={s.next}>{wayBack(left)}</Text>
      <Outcome error={error} />
      <View style={s.buttons}>
        {left.canReturn && (
          <Btn
            kind="p"
            label={busy ? 'Voltando…' : 'Retornar'}
            disabled={busy}
            onPress={() => run(() => session.returnTo(id), 'não deu para voltar')}
          />
        )}
        <Btn label="Fechar" onPress={close} />
      </View>
    </View>
  );
}

function whatHappened({ by, banned, unbanned, reason }: LeftInfo, label: string): string {
  const what = banned ? 'bloqueado no' : unbanned ? 'liberado no' : 'tirado do';
  return `Você foi ${what} ${label} por ${by}${reason && !unbanned ? `: ${reason}` : '.'}`;
}

function wayBack({ banned, canReturn }: LeftInfo): string {
  if (canReturn) return 'Você pode voltar quando quiser.';
  return banned
    ? 'Enquanto o bloqueio valer, você não consegue entrar de novo.'
    : 'O canal é só para convidados: você só volta com um convite.';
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
