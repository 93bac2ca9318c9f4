import type { InviteLink, InviteLinkOptions, InviteState } from '../channels/invites';
import { del, get, list, path, post } from './operation';

/**
 * Invite links. They have a table of their own for code splitting: the sign-in page previews an invite, and needs no
 * other operation.
 */
export const invites = {
  inviteLinks: (room: string) => get(path`/v1/channels/${room}/invite-links`, list<InviteLink>('links')),
  createInviteLink: (room: string, options: InviteLinkOptions = {}) =>
    post<InviteLink>(path`/v1/channels/${room}/invite-links`, options),
  revokeInviteLink: (room: string, link: string) => del(path`/v1/channels/${room}/invite-links/${link}`),
  invitePreview: (code: string) => get<InvitePreview>(path`/v1/invites/${code}`),
  acceptInvite: (code: string) => post<{ room: string; already_member: boolean }>(path`/v1/invites/${code}/accept`),
};

export interface InvitePreview {
  state: InviteState;
  alias?: string;
  name?: string;
  /** The display name of who shared it. */
  inviter?: string;
  topic?: string;
  members?: number;
  min_age?: number;
  encrypted?: boolean;
  invite_only?: boolean;
}
