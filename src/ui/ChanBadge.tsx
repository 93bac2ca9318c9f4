/*
 * Shows a channel's thumbnail when there is one, and otherwise a disc or rounded square coloured
 * by the name.
 */
import { Image, View } from 'react-native';
import { nickColor } from '../text/nickColor';
import { Icon } from './Icon';
import { type ThumbSource, useThumb } from './useThumb';

interface Props {
  name: string;
  avatar?: string;
  session?: ThumbSource;
  size?: number;
  round?: boolean;
}

/** A channel's picture, or a # in the channel's colour. */
export function ChanBadge({ name, avatar, session, size = 28, round }: Props) {
  // Asks for twice the drawn size, 56 for 28, to stay sharp on dense screens.
  const picture = useThumb(session, avatar, 2 * size);
  // Shared by both forms, so a picture that arrives later doesn't shift the layout.
  const box = { width: size, height: size, borderRadius: round ? size / 2 : Math.round(size * 0.29) };
  if (picture) return <Image aria-hidden source={{ uri: picture }} style={box} />;
  return (
    <View
      aria-hidden
      style={{ ...box, alignItems: 'center', justifyContent: 'center', backgroundColor: nickColor(name) }}
    >
      <Icon n="hash" s={Math.round(size * 0.5)} />
    </View>
  );
}
