/*
 * Shows whether this device lets the app notify, with a button where the user can do something
 * about it. The permission is read when the card appears and again when the app comes to the
 * front, since it can be changed in the system settings meanwhile. The answer picks the entry of
 * `CARDS` to draw. Asking for permission puts the result straight into the same state.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { onForeground } from '../../../platform/foreground';
import { Btn } from '../../../ui/form/controls';
import { Group, Row } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { useTheme } from '../../../ui/theme';
import { askPermission, type NotifPermission, notifPermission, openSystemSettings } from '../../services/push';

/**
 * `color` is a key of the theme, looked up while drawing, so the card follows a change of theme.
 */
const CARDS: Record<NotifPermission, { icon: IconName; color: 'ok' | 'prt' | 'de'; title: string; hint: string }> = {
  granted: {
    icon: 'bell',
    color: 'ok',
    title: 'Ligadas neste aparelho',
    hint: 'Avisos chegam mesmo com o app fechado.',
  },
  undetermined: {
    icon: 'bell',
    color: 'prt',
    title: 'Permitir notificações',
    hint: 'Para saber de menções e conversas com o app fechado.',
  },
  denied: {
    icon: 'block',
    color: 'de',
    title: 'Bloqueadas no aparelho',
    hint: 'O sistema não deixa o Vorla avisar. Ligue nas configurações do aparelho.',
  },
  unsupported: {
    icon: 'info',
    color: 'prt',
    title: 'Sem avisos neste navegador',
    hint: 'No navegador de teste não há push do celular. As escolhas abaixo valem para a sua conta.',
  },
};

const BADGE = { alignItems: 'center', justifyContent: 'center', width: 38, height: 38, borderRadius: 19 } as const;

/** Whether this device lets the app notify, and the way to change that. */
export function PermissionCard() {
  const t = useTheme();
  // Undefined until the first answer arrives.
  const [permission, setPermission] = useState<NotifPermission>();
  useEffect(() => {
    const read = () => notifPermission().then(setPermission);
    read();
    // The returned function is the effect's cleanup; without it the listener would outlive the
    // card.
    return onForeground((front) => front && read());
  }, []);
  // Draws nothing rather than a guess that might change a moment later.
  if (!permission) return null;
  const { icon, color, title, hint } = CARDS[permission];
  // The `24` adds an alpha in hex, 36 of 255 or about 14%, so the theme colours used here must
  // have the form `#rrggbb`.
  const badge = (
    <View style={[BADGE, { backgroundColor: `${t[color]}24` }]}>
      <Icon n={icon} s={19} c={t[color]} />
    </View>
  );
  return (
    <View style={{ marginTop: 16 }}>
      <Group>
        <Row lead={badge} title={title} hint={hint}>
          {permission === 'undetermined' && (
            <Btn small kind="p" label="Permitir" onPress={() => askPermission().then(setPermission)} />
          )}
          {permission === 'denied' && <Btn small label="Abrir configurações" onPress={openSystemSettings} />}
        </Row>
      </Group>
    </View>
  );
}
