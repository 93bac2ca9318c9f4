import type { RoomEntry } from '../../session/records';
import { IRC_EXTERNO_AVISO_SUPERVISAO } from '../access';
import { useOutrasRedes } from '../services/useOutrasRedes';
import { RoomNote } from './RoomNote';

const IN_THE_CLEAR = 'Conversa não criptografada: fora do Vorla, o servidor da rede e outras pessoas podem ler';

/** Who else can read along in a partner's room. */
export function PartnerNotices({ kind }: Pick<RoomEntry, 'kind'>) {
  const { supervisionada } = useOutrasRedes();
  return (
    <>
      {kind === 'dm' && <RoomNote warns icon="info" text={IN_THE_CLEAR} />}
      {supervisionada && <RoomNote warns icon="eye" text={IRC_EXTERNO_AVISO_SUPERVISAO} />}
    </>
  );
}
