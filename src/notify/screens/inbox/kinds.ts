/*
 * Gives each kind of inbox item its label, icon and theme colour. Being a `Record`, the table
 * doesn't compile when a kind is added to `InboxKind` without an entry here.
 */
import type { IconName } from '../../../ui/iconPaths';
import type { InboxKind } from '../../inboxItems';

export const KINDS: Record<InboxKind, { label: string; icon: IconName; color: 'wa' | 'prt' | 'mf' | 'ok' }> = {
  mention: { label: 'Menção', icon: 'at', color: 'wa' },
  invite: { label: 'Convite', icon: 'door', color: 'prt' },
  contact: { label: 'Pedido de contato', icon: 'msg', color: 'mf' },
  friend: { label: 'Pedido de amizade', icon: 'userPlus', color: 'mf' },
  event: { label: 'Evento', icon: 'calendar', color: 'prt' },
  app: { label: 'Aviso de app', icon: 'grid', color: 'ok' },
  update: { label: 'Atualização', icon: 'download', color: 'ok' },
};
