import { useState } from 'react';
import { Image, type StyleProp, View, type ViewStyle } from 'react-native';
import type { ChatSession } from '../../session/ChatSession';
import type { LineMedia } from '../../session/records';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useMediaSrc } from '../services/useMediaSrc';

interface Props {
  session: ChatSession;
  media?: LineMedia;
  width: number;
  height: number;
  /** Overrides the layout of the box, for instance to take the width that is left. */
  style?: StyleProp<ViewStyle>;
}

/** A picture of a message. Its box has the final size from the start, so loading causes no layout shift. */
export function Picture({ session, media, width, height, style }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const uri = useMediaSrc(session, media, width, height);
  const [broken, setBroken] = useState<string>();
  return (
    <View style={[s.box, { width, height }, style]}>
      {uri && uri !== broken ? (
        <Image source={{ uri }} onError={() => setBroken(uri)} style={s.picture} />
      ) : (
        <Icon n="image" s={22} c={t.mf} />
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: t.sec,
    overflow: 'hidden',
  },
  picture: { width: '100%', height: '100%' },
}));
