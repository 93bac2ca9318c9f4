import { useState } from 'react';
import { MenuSheet } from '../../chat/screens/MenuSheet';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { type ExternalUser, externoPorId, externosComAutores, nomeExibicao } from '../channelLinks';
import { whoisItens } from '../whois';

interface Props {
  session: ChatSession;
  room: RoomEntry;
  id: string;
  /** People listed by the channel's links. The authors of its lines are looked up too. */
  externos: ExternalUser[];
  onClose(): void;
}

/** Who somebody of a partner network is. The card stays when they leave meanwhile. */
export function WhoisCard({ session, room, id, externos, onClose }: Props) {
  const [user] = useState(() => externoPorId(id, externosComAutores(externos, session.timeline(room.id))));
  if (!user) return null;
  return (
    <MenuSheet open title={nomeExibicao(user, true)} items={whoisItens(user, `#${room.name}`)} onClose={onClose} />
  );
}
