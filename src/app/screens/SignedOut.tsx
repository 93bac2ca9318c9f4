import { clientOf } from '../../api/client';
import { PRODUCT_API } from '../../api/endpoints';
import { invites } from '../../api/invites';
import { InviteLanding } from '../../channels/screens/invite/InviteLanding';
import type { Credentials } from '../../session/records';
import type { useWaitingInvite } from '../useWaitingInvite';
import { Login } from './Login';

const anonymousApi = new (clientOf(invites))(PRODUCT_API, () => null);

interface Props {
  waiting: ReturnType<typeof useWaitingInvite>;
  /** Why the last sign-in ended, if not by the user's own choice. */
  reason?: string;
  onSignIn(creds: Credentials, registered: boolean): Promise<boolean>;
}

/** What a visitor sees: the channel that they were invited to, or the way to sign in. */
export function SignedOut({ waiting, reason, onSignIn }: Props) {
  const { invite, chosen, tokenLogin, onAuth, onSkip, onSignedIn } = waiting;
  if (invite && !chosen && !tokenLogin)
    return <InviteLanding key={invite.code} api={anonymousApi} code={invite.code} onAuth={onAuth} onSkip={onSkip} />;
  return (
    <Login
      key={chosen?.mode ?? 'login'}
      reason={reason}
      initialMode={chosen?.mode}
      inviteFor={invite && chosen?.channel}
      onDone={async (creds, registered) => {
        if (await onSignIn(creds, registered)) onSignedIn();
      }}
    />
  );
}
