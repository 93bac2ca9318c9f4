/*
 * Puts up to two bars in a partner room: one on who can read along, and one when the network is
 * out of reach. Status and reason come from the provider through useSession, and a retry goes back
 * to the same provider.
 */
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { Botao } from '../../ui/Botao';
import { useLate } from '../../ui/useLate';
import { useSession } from '../../ui/useSession';
import { IRC_EXTERNO_AVISO_SUPERVISAO } from '../access';
import { type IrcStatus, rotuloStatus } from '../clientState';
import { useOutrasRedes } from '../services/useOutrasRedes';
import { RoomNote } from './RoomNote';

const IN_THE_CLEAR = 'Conversa não criptografada: fora do Vorla, o servidor da rede e outras pessoas podem ler';

/** Who else can read along in a partner's room, and whether its network is out of reach. */
export function PartnerNotices({ session, room: { id, kind } }: { session: ChatSession; room: RoomEntry }) {
  const { supervisionada, provedor } = useOutrasRedes();
  // Without a provider the room counts as connected, so no bar about the network appears.
  const status = useSession(session, () => provedor?.status(id) ?? 'conectado');
  const reason = useSession(session, () => provedor?.motivo(id) ?? '');
  return (
    <>
      {kind === 'dm' && <RoomNote warns icon="info" text={IN_THE_CLEAR} />}
      {supervisionada && kind !== 'dm' && <RoomNote warns icon="eye" text={IRC_EXTERNO_AVISO_SUPERVISAO} />}
      {status !== 'conectado' && <OutOfReach status={status} reason={reason} onRetry={() => provedor?.religa(id)} />}
    </>
  );
}

/**
 * A component of its own, so that useLate starts afresh each time the status leaves 'conectado'.
 * The button works only in 'desconectado', and an empty reason adds neither colon nor text.
 */
const OutOfReach = ({ status, reason, onRetry }: { status: IrcStatus; reason: string; onRetry(): void }) =>
  useLate() && (
    <RoomNote icon="broadcast" text={rotuloStatus(status) + (reason && `: ${reason}`)}>
      <Botao small label="Tentar de novo" disabled={status !== 'desconectado'} onPress={onRetry} />
    </RoomNote>
  );
