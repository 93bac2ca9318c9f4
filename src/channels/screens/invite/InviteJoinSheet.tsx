import { useEffect, useEffectEvent } from 'react';
import { ScrollView } from 'react-native';
import type { AppContext } from '../../../app/context';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { Sheet } from '../../../ui/Sheet';
import { useAction } from '../../../ui/useAction';
import { useIsShown } from '../../../ui/useIsShown';
import { Waiting } from '../../../ui/Waiting';
import { inviteChannelLabel } from '../../invites';
import { clearPendingInvite, forgetSignIn } from '../../services/pendingInvite';
import { useRegrasAoEntrar } from '../discover/useRegrasAoEntrar';
import { InviteCard, InviteDead, usePreview } from './InviteCard';

interface Props {
  app: AppContext;
  code: string;
  /** Joins without waiting for a tap. */
  auto: boolean;
  /** Called once the invite was followed or turned down. */
  onDone(): void;
  /** For `sheetOnDemand`: closes what stands here until the code has loaded. */
  onClose(): void;
}

/** Takes a signed-in user into the channel of an invite link, past its rules. */
export default function InviteJoinSheet({ app: { api, session, nav }, code, auto, onDone }: Props) {
  const { value: preview, error: notLoaded, isDead } = usePreview(api, code);
  const rules = useRegrasAoEntrar();
  const { busy, error, run } = useAction();
  const isShown = useIsShown();

  const join = () =>
    run(async () => {
      const { room, already_member } = await api.acceptInvite(code);
      if (!already_member) await session.joinWithRules(room, rules.ask());
      // The user may have closed the sheet, and another invite may be open by now.
      if (isShown()) {
        await clearPendingInvite();
        onDone();
      }
      nav.openRoom(room);
    }, 'Não deu para entrar no canal.');
  const dismiss = () => {
    clearPendingInvite();
    onDone();
  };
  const opened = useEffectEvent(() => {
    if (!auto) return;
    forgetSignIn();
    join();
  });
  useEffect(() => void opened(), []);

  const label = inviteChannelLabel(preview);
  const into = preview ? `em ${label}` : 'no canal';
  const isOver = isDead && !busy;
  return (
    <Sheet open onClose={dismiss} label="Convite" height="auto">
      <ScrollView contentContainerStyle={{ gap: 12, padding: 20, paddingTop: 8 }}>
        {!preview && !notLoaded && <Waiting />}
        {preview && (isDead ? isOver && <InviteDead preview={preview} /> : <InviteCard preview={preview} />)}
        {/* For a dead invite the card already gives the reason. */}
        <Outcome note={preview || busy ? '' : notLoaded} error={isOver ? '' : error} />
        {!isOver && (
          <Botao
            primary
            label={`Entrar ${into}`}
            name={busy ? `Entrando ${into}…` : undefined}
            busy={busy}
            disabled={!busy && !preview && !notLoaded}
            onPress={join}
          />
        )}
        {!busy && <Botao label={isOver ? 'Fechar' : 'Agora não'} onPress={dismiss} />}
      </ScrollView>
      {rules.dialog}
    </Sheet>
  );
}
