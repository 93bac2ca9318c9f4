import { Pressable } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { Avatar } from '../../../ui/Avatar';
import type { RowContext } from '../../rowContext';

/** The author of a line. Pressing them opens their menu, where the conversation has one. */
export function Face({ c: { openPerson }, l, size }: { c: RowContext; l: ChatLine; size: number }) {
  const { sender, senderName } = l;
  const face = <Avatar id={sender} name={senderName} size={size} />;
  if (!openPerson) return face;
  return (
    <Pressable role="button" aria-label={`Opções de ${senderName}`} onPress={() => openPerson(sender, senderName)}>
      {face}
    </Pressable>
  );
}
