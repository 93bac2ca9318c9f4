import { useEffect, useState } from 'react';
import { loginTokenFromUrl } from '../api/singleSignOn';
import { inviteCodeFromUrl } from '../channels/invites';
import {
  clearPendingInvite,
  initialUrl,
  loadPendingInvite,
  noteSignIn,
  onInviteUrl,
  savePendingInvite,
  signedInFor,
} from '../channels/services/pendingInvite';
import { showAddress } from '../platform/address';
import type { SignInMode } from './signIn';

export interface WaitingInvite {
  code: string;
  /** Joins without a tap: the user has signed in for it. One that was only looked at is asked about again. */
  auto: boolean;
}

interface Waiting {
  invite?: WaitingInvite;
  /** How the visitor chose to go on from the invite's landing. */
  chosen?: { mode: SignInMode; channel?: string };
  /** The app was opened to finish a sign-in at a provider. */
  tokenLogin?: boolean;
}

async function atStart(): Promise<Waiting> {
  const [address, pending, signedIn] = await Promise.all([initialUrl(), loadPendingInvite(), signedInFor()]);
  const opened = inviteCodeFromUrl(address?.split(/[?#]/)[0] ?? null);
  if (address && opened) {
    await savePendingInvite(opened);
    // Else every reload would bring the invite again.
    showAddress(address.replace(/\/c\/\w+\/?/, '/'));
  }
  const code = opened ?? pending;
  return {
    invite: code ? { code, auto: !opened && code === signedIn } : undefined,
    tokenLogin: !!address && !!loginTokenFromUrl(address),
  };
}

/** The invite link that the app was opened with, from then until it is followed or turned down. */
export function useWaitingInvite() {
  const [waiting, setWaiting] = useState<Waiting>();
  const change = (next: Waiting) => setWaiting((before) => ({ ...before, ...next }));

  useEffect(() => {
    atStart().then((read) => setWaiting((meanwhile) => ({ ...read, ...meanwhile })));
    return onInviteUrl((code) => {
      savePendingInvite(code);
      setWaiting((before) => ({ ...before, invite: { code, auto: false }, chosen: undefined }));
    });
  }, []);

  return {
    ...waiting,
    isRead: !!waiting,
    onAuth: (mode: SignInMode, channel?: string) => change({ chosen: { mode, channel } }),
    onSkip() {
      clearPendingInvite();
      change({ invite: undefined, chosen: undefined });
    },
    onSignedIn() {
      if (waiting?.invite) noteSignIn(waiting.invite.code);
      setWaiting((before) => ({ invite: before?.invite && { ...before.invite, auto: true } }));
    },
    /** A join that ends late leaves a newer invite alone. */
    onInviteDone: () => setWaiting((now) => (now?.invite?.code === waiting?.invite?.code ? {} : now)),
  };
}
