import type { MenuRecord } from '../chat/menuItem';
import { type ExternalUser, whoisExterno } from './channelLinks';

/** The rows of an external user's card, which do nothing when tapped. */
export function whoisItens(user: ExternalUser, channel: string): MenuRecord[] {
  const { apelido, vhost, rede, canal } = whoisExterno(user, channel);
  const onPress = () => {};
  return [
    { label: `Apelido: ${apelido}`, icon: 'user', onPress },
    { label: `Vhost: ${vhost}`, icon: 'link', onPress },
    { label: `Rede: ${rede}`, icon: 'info', onPress },
    { label: `Canal em comum: ${canal}`, icon: 'hash', onPress },
  ];
}
