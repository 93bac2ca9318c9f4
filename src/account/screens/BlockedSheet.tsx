/*
 * Shows the people the user has blocked, each with a button to unblock them. The session's current
 * ids decide who is blocked, and the history, loaded apart from them, supplies the details of each
 * entry. Unblocking goes through the session, from which the ids are read again on each render.
 */
import type { SheetProps } from '../../app/context';
import { type BlockedEntry, descreverBloqueio } from '../../safety/blocks';
import type { ChatSession } from '../../session/ChatSession';
import { personLabel } from '../../text/nick';
import { Avatar } from '../../ui/Avatar';
import { Botao } from '../../ui/Botao';
import { EmptyList } from '../../ui/EmptyList';
import { Framed } from '../../ui/Framed';
import { ListRow } from '../../ui/ListRow';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';

export function BlockedSheet({ app, open, onClose }: SheetProps) {
  return (
    <SheetPage
      open={open}
      onClose={onClose}
      title="Bloqueados"
      text="Quem você bloqueou não consegue falar com você, e as mensagens dessas pessoas somem dos canais para você."
    >
      <Blocked session={app.session} />
    </SheetPage>
  );
}

function Blocked({ session }: { session: ChatSession }) {
  useSession(session);
  const ids = session.blockedUsers();
  // The number of ids serves as the key, so unblocking one of three people changes it from '3' to
  // '2' and the history is asked for again.
  const { value: history } = useAnswer(() => session.blockedHistory(), String(ids.length));
  // Until the history is there, bare ids make up the rows. Afterwards entries of people no longer
  // blocked are left out: ids a and b with a history of a, b and c give the rows a and b.
  const rows = history?.filter(({ userId }) => ids.includes(userId)) ?? ids.map((userId) => ({ userId }));
  if (!rows.length) return <EmptyList text="Ninguém bloqueado." />;
  return (
    <Framed>
      {rows.map((entry) => (
        <BlockedRow key={entry.userId} session={session} entry={entry} />
      ))}
    </Framed>
  );
}

/**
 * Each row has its own action, so a running request or an error stays with the person it concerns;
 * an error takes the place of the description.
 */
function BlockedRow({ session, entry }: { session: ChatSession; entry: BlockedEntry }) {
  const { busy, error, run } = useAction();
  const name = personLabel(entry.userId);
  const unblock = () => run(() => session.setBlocked(entry.userId, false));
  return (
    <ListRow
      lead={<Avatar id={entry.userId} name={name} size={36} />}
      title={name}
      right={<Botao small label="Desbloquear" name={`Desbloquear ${name}`} busy={busy} onPress={unblock} />}
    >
      {error ? <Outcome error={error} /> : descreverBloqueio(entry, Date.now())}
    </ListRow>
  );
}
