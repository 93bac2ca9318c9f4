/*
 * Shows two optional blocks of a profile: a sideways strip of featured friends, and the interests
 * as pills. Each block appears only when its list has entries, and without either nothing is
 * rendered. Pressing a friend pushes that person's profile onto the navigation.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { useName } from '../../../social/services/useName';
import { Avatar } from '../../../ui/Avatar';
import { fontOf } from '../../../ui/font';
import { Labelled } from '../../../ui/Labelled';
import { Pill, Pills } from '../../../ui/Pill';
import { styles, useStyles } from '../../../ui/theme';
import type { ProfileExtras } from '../../extras';

/** The featured friends and the interests of a profile. */
export function ExtrasBlocks({ app, extras }: { app: AppContext; extras?: ProfileExtras }) {
  const s = useStyles(makeStyles);
  // Extras that are not there yet and extras lacking one of the lists both end up as empty lists,
  // so the checks below need only look at lengths. Ids and interests serve as keys, so each list
  // must be free of duplicates.
  const { top_friends = [], interests = [] } = extras ?? {};
  if (!top_friends.length && !interests.length) return null;
  return (
    <View style={s.blocks}>
      {top_friends.length > 0 && (
        <Labelled label="Amigos em destaque">
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={s.friends}>
            {top_friends.map((userId) => (
              <Friend key={userId} app={app} userId={userId} />
            ))}
          </ScrollView>
        </Labelled>
      )}
      {interests.length > 0 && (
        <Labelled label="Interesses">
          <Pills>
            {interests.map((interest) => (
              <Pill key={interest} label={`#${interest}`} name={`Interesse: ${interest}`} />
            ))}
          </Pills>
        </Labelled>
      )}
    </View>
  );
}

/**
 * A component of its own because useName is a hook: called inside the map above, the number of
 * hooks would change with the number of friends. The name may be cut to one line on screen, while
 * the label for screen readers holds it in full.
 */
function Friend({ app: { session, nav }, userId }: { app: AppContext; userId: string }) {
  const s = useStyles(makeStyles);
  const name = useName(session, userId);
  return (
    <Pressable
      role="button"
      aria-label={`Abrir perfil de ${name}`}
      onPress={() => nav.push({ k: 'profile', userId })}
      style={({ pressed }) => [s.friend, pressed && s.pressed]}
    >
      <Avatar id={userId} name={name} size={50} />
      <Text numberOfLines={1} style={s.name}>
        {name}
      </Text>
    </Pressable>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    blocks: { gap: 14, marginTop: 6 },
    friends: { gap: 8 },
    friend: { alignItems: 'center', gap: 4, width: 58, paddingVertical: 2, borderRadius: t.radiusSm },
    pressed: { opacity: 0.7 },
    name: f(12, { maxWidth: '100%' }),
  };
});
