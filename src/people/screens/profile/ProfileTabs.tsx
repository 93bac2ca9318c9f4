import { Pressable, Text, View } from 'react-native';
import { Icon, type IconName } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { readableOn } from '../../../ui/themes/contrast';
import { type ProfileTab, profileTabLabel } from '../../extras';
import { pendingBadge } from '../../scraps';

const ICONS: Record<ProfileTab, IconName> = { publicacoes: 'layout', fotos: 'image', lives: 'tv', scraps: 'forum' };

interface Props {
  tabs: ProfileTab[];
  shown: ProfileTab;
  /** How many scraps wait for approval. */
  pending: number;
  onChoose(tab: ProfileTab): void;
}

export function ProfileTabs({ tabs, shown, pending, onChoose }: Props) {
  const [s, t] = [useStyles(makeStyles), useTheme()];
  return (
    <View role="tablist" style={s.bar}>
      {tabs.map((tab) => {
        const badge = tab === 'scraps' ? pendingBadge(pending) : '';
        return (
          <Pressable
            key={tab}
            role="tab"
            aria-label={profileTabLabel(tab) + (badge && `, ${pending} recados aguardando aprovação`)}
            aria-selected={tab === shown}
            onPress={() => onChoose(tab)}
            style={[s.tab, tab === shown && s.shown]}
          >
            <View>
              <Icon n={ICONS[tab]} s={22} c={tab === shown ? t.fg : t.mf} />
              {!!badge && <Text style={s.badge}>{badge}</Text>}
            </View>
          </Pressable>
        );
      })}
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: t.bd },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 46,
    marginBottom: -1,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  shown: { borderBottomColor: t.fg },
  badge: {
    position: 'absolute',
    top: -6,
    left: 14,
    minWidth: 17,
    paddingHorizontal: 4,
    borderRadius: 99,
    backgroundColor: t.de,
    fontFamily: t.font,
    fontSize: 11,
    lineHeight: 17,
    fontWeight: '700',
    textAlign: 'center',
    color: readableOn(t.de),
  },
}));
