/*
 * Overlaps a few avatars in a row, later ones over earlier ones, and leaves out people beyond
 * `max` without a count.
 */
import { View } from 'react-native';
import { Avatar } from './Avatar';
import { useTheme } from './theme';

interface Props {
  /**
   * Ids must be unique, as they are the React keys.
   */
  people: readonly { id: string; name?: string }[];
  /**
   * At 20, an avatar with its border takes 24 and the next one moves 6 back over it.
   */
  size?: number;
  max?: number;
}

/** The first people of a list, as avatars that overlap. */
export function AvatarStack({ people, size = 20, max = 3 }: Props) {
  const t = useTheme();
  return (
    <View style={{ flexDirection: 'row' }}>
      {people.slice(0, max).map(({ id, name }, index) => (
        <View
          key={id}
          style={{
            marginLeft: index ? -0.3 * size : 0,
            borderWidth: 2,
            borderColor: t.card,
            borderRadius: size,
          }}
        >
          <Avatar id={id} name={name} size={size} />
        </View>
      ))}
    </View>
  );
}
