/*
 * Holds the row of buttons under a profile's head, in one form for the user and another for
 * somebody else. The user's own buttons only navigate. The others run a change on the server,
 * refresh the friends in the session and then have the profile reloaded, all within one shared
 * action. That action disables the whole row while it runs and supplies the error shown below.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { UserSocial } from '../../../api/people';
import type { AppContext } from '../../../app/context';
import { friendAction } from '../../../social/posts';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { openDmFor } from '../../services/dmGate';

export const OwnActions = ({ app: { nav } }: { app: AppContext }) => (
  <Actions>
    <Action label="Editar perfil" onPress={() => nav.push({ k: 'bioEdit' })} />
    <Action label="Personalizar" onPress={() => nav.push({ k: 'extrasEdit' })} />
  </Actions>
);

/**
 * These are names of methods on the api, called as `api[operation](userId)`, so a new one must
 * exist there and take just the user's id.
 */
type Change = 'follow' | 'unfollow' | 'requestFriend' | 'acceptFriend' | 'removeFriend';

/** Ending a friendship is not among them: that takes the menu. */
const FRIEND_STEPS: Record<string, { label: string; change: Change }> = {
  request: { label: 'Adicionar', change: 'requestFriend' },
  accept: { label: 'Aceitar', change: 'acceptFriend' },
  cancel: { label: 'Pedido enviado', change: 'removeFriend' },
};

interface Props {
  app: AppContext;
  userId: string;
  name: string;
  social?: UserSocial;
  /** Reloads the profile, and resolves once the buttons show the new state. */
  onChanged(): Promise<void>;
  onMenu(): void;
}

/** Following, befriending and writing to somebody else. */
export function ProfileActions({ app, userId, name, social, onChanged, onMenu }: Props) {
  const { session, api } = app;
  const { busy, error, run } = useAction();
  const change = (operation: Change) =>
    run(async () => {
      await api[operation](userId);
      // A failure here is swallowed: the change itself has gone through by now, and an error would
      // both tell the user otherwise and skip the reload below.
      await session.refreshFriends(api).catch(() => {});
      await onChanged();
    });
  // The fallback only gives the lookup a value while the summary is missing; the buttons that use
  // it are not drawn then.
  const friendship = friendAction(social?.friend ?? 'none');
  // Undefined for an action outside the table. The button then shows the friendship's own label
  // with a check mark and opens the menu instead of changing anything. A pending request does have
  // a step: pressing 'Pedido enviado' calls removeFriend.
  const step = FRIEND_STEPS[friendship.action];
  return (
    <>
      <Actions>
        {social && (
          <>
            <Action
              label={social.following ? 'Seguindo' : 'Seguir'}
              on={social.following}
              busy={busy}
              onPress={() => change(social.following ? 'unfollow' : 'follow')}
            />
            {step ? (
              <Action label={step.label} busy={busy} onPress={() => change(step.change)} />
            ) : (
              <Action on icon="check" label={friendship.label} busy={busy} onPress={onMenu} />
            )}
          </>
        )}
        <Action label="Mensagem" busy={busy} onPress={() => run(() => openDmFor(app, userId, name))} />
      </Actions>
      <Outcome error={error} />
    </>
  );
}

function Actions({ children }: { children: ReactNode }) {
  return <View style={useStyles(makeStyles).row}>{children}</View>;
}

interface ActionProps {
  label: string;
  icon?: IconName;
  on?: boolean;
  busy?: boolean;
  onPress(): void;
}

/**
 * Busy does two things: it blocks presses, so a second change can't start during the first, and it
 * dims the button like a press does. Buttons share the row's width equally, and a long label is
 * cut to one line.
 */
function Action({ label, icon, on, busy, onPress }: ActionProps) {
  const [s, t] = [useStyles(makeStyles), useTheme()];
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [s.button, on && s.on, (busy || pressed) && s.dimmed]}
    >
      {icon && <Icon n={icon} s={16} c={t.fg} />}
      <Text numberOfLines={1} style={s.label}>
        {label}
      </Text>
    </Pressable>
  );
}

const makeStyles = styles((t, look) => ({
  row: { flexDirection: 'row', gap: 6, marginTop: 8 },
  button: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: t.control,
    paddingHorizontal: 2,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: look === 'compact' ? 4 : t.radiusSm,
  },
  on: { backgroundColor: t.sec },
  dimmed: { opacity: 0.6 },
  label: fontOf(t, look)(13.5, { flexShrink: 1, fontWeight: '600' }),
}));
