import type { ReactNode } from 'react';
import { Linking, Platform, Text, type TextProps } from 'react-native';
import { useTheme } from './theme';

const NEW_TAB = { target: '_blank', rel: 'noopener noreferrer' };

interface Props extends Pick<TextProps, 'style'> {
  url: string;
  color?: string;
  children: ReactNode;
}

/** A web address inside a text; in a browser a real link. An address that nothing opens does nothing. */
export function Link({ url, color, style, children }: Props) {
  const { prt } = useTheme();
  const open: TextProps =
    Platform.OS === 'web'
      ? ({ href: url, hrefAttrs: NEW_TAB } as TextProps)
      : { role: 'link', onPress: () => Linking.openURL(url).catch(() => {}) };
  return (
    <Text {...open} style={[{ color: color ?? prt, textDecorationLine: 'underline' }, style]}>
      {children}
    </Text>
  );
}
