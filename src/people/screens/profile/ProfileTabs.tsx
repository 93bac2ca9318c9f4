import { View } from 'react-native';
import { counted } from '../../../base/strings';
import { Count } from '../../../ui/Count';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Tab, Tabs } from '../../../ui/Tabs';
import { useTheme } from '../../../ui/theme';
import { type ProfileTab, profileTabLabel } from '../../extras';
import { pendingBadge } from '../../scraps';

const ICONS: Record<ProfileTab, IconName> = { publicacoes: 'layout', fotos: 'image', lives: 'tv', scraps: 'forum' };

const CORNER = { position: 'absolute', top: -6, left: 14 } as const;

interface Props {
  tabs: ProfileTab[];
  shown: ProfileTab;
  /** How many scraps wait for approval. */
  pending: number;
  onChoose(tab: ProfileTab): void;
}

export function ProfileTabs({ tabs, shown, pending, onChoose }: Props) {
  const t = useTheme();
  return (
    <Tabs>
      {tabs.map((tab) => {
        const badge = tab === 'scraps' ? pendingBadge(pending) : '';
        return (
          <Tab
            key={tab}
            name={profileTabLabel(tab) + (badge && `, ${counted(pending, 'recado')} aguardando aprovação`)}
            on={tab === shown}
            onPress={() => onChoose(tab)}
          >
            <View>
              <Icon n={ICONS[tab]} s={22} c={tab === shown ? t.fg : t.mf} />
              {!!badge && (
                <View style={CORNER}>
                  <Count label={badge} color={t.de} />
                </View>
              )}
            </View>
          </Tab>
        );
      })}
    </Tabs>
  );
}
