import type { ReactNode } from 'react';
import { Linking, Platform, Text, type TextProps } from 'react-native';
import { useTheme } from './theme';

const NEW_TAB = { target: '_blank', rel: 'noopener noreferrer' };

interface Props extends Pick<TextProps, 'style'> {
  url: string;
  color?: string;
  children: ReactNode;
}

/**
 * Props that turn a text or a row into a link. In a browser it is a real one (`href`); its empty `onPress` keeps the
 * click from bubbling to a pressable parent.
 */
export const leadingTo = (url: string): Pick<TextProps, 'role' | 'onPress'> =>
  Platform.OS === 'web'
    ? ({ href: url, hrefAttrs: NEW_TAB, onPress: () => {} } as object)
    : { role: 'link', onPress: () => Linking.openURL(url).catch(() => {}) };

/** A link inside a text. On a phone without an app for the address, a tap does nothing. */
export function Link({ url, color, style, children }: Props) {
  const { prt } = useTheme();
  return (
    <Text {...leadingTo(url)} style={[{ color: color ?? prt, textDecorationLine: 'underline' }, style]}>
      {children}
    </Text>
  );
}
