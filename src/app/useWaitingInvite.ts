import { useEffect, useState } from 'react';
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
import { showAddress } from '../platform/deepLinks';
import { loginTokenFromUrl } from '../session/connection/singleSignOn';
import type { SignInMode } from './signIn';

export interface WaitingInvite {
  code: string;
  /** Joins without another tap, because the user signed in for this invite. One that was only looked at asks again. */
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
    // Takes the invite out of the address: else every reload would bring it again.
    showAddress(address.replace(/\/c\/\w+\/?/, '/'));
  }
  const code = opened ?? pending;
  return {
    invite: code ? { code, auto: !opened && code === signedIn } : undefined,
    tokenLogin: !!address && !!loginTokenFromUrl(address),
  };
}

/** The invite link (deep link) that the app was opened with, until it is followed or turned down. */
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
    /** Checks the code, because a newer invite may have come while this one was being joined. */
    onInviteDone: () => setWaiting((now) => (now?.invite?.code === waiting?.invite?.code ? {} : now)),
  };
}
