import { Text, View } from 'react-native';
import type { PresenceState } from '../session/records';
import { localpart } from '../text/nick';
import { nickColor } from '../text/nickColor';
import { useTheme } from './theme';

export const PRESENCE_COLOR: Record<PresenceState, string> = {
  online: '#2f9e6a',
  unavailable: '#d9a521',
  busy: '#d14343',
  offline: '#a8a29e',
};

interface Props {
  /** The user id; it decides the colour. */
  id: string;
  name?: string;
  size?: number;
  presence?: PresenceState;
  /** The colour behind the avatar, which sets the presence dot off. */
  ring?: string;
}

/** A disc in the person's colour, with their initial. Hidden from screen readers, since the name stands beside it. */
export function Avatar({ id, name, size = 44, presence, ring }: Props) {
  const t = useTheme();
  const [initial = ''] = (name ?? localpart(id)).replace(/^[~&@%+]\s*/, '');
  const dot = Math.max(10, Math.round(size * 0.3));
  return (
    <View
      aria-hidden
      style={{ ...DISC, width: size, height: size, borderRadius: size / 2, backgroundColor: nickColor(id) }}
    >
      <Text
        allowFontScaling={false}
        style={{ fontFamily: t.font, fontSize: Math.round(size * 0.38), fontWeight: '600', color: '#fff' }}
      >
        {initial.toUpperCase()}
      </Text>
      {presence && presence !== 'offline' && (
        <View
          style={{
            position: 'absolute',
            right: -2,
            bottom: -2,
            width: dot,
            height: dot,
            borderRadius: dot / 2,
            borderWidth: 2.5,
            borderColor: ring ?? t.card,
            backgroundColor: PRESENCE_COLOR[presence] ?? t.mf,
          }}
        />
      )}
    </View>
  );
}

const DISC = { alignItems: 'center', justifyContent: 'center' } as const;
