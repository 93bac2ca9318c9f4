/*
 * Centres a text for a list without entries, with an optional icon and title above it and an
 * optional button below. The `action` object is spread into the button as its label and press
 * handler.
 */
import { Text, View } from 'react-native';
import { Botao } from './Botao';
import { fontOf } from './font';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  icon?: IconName;
  /**
   * An empty title is left out like a missing one: `!!` turns it into false, which React doesn't
   * draw.
   */
  title?: string;
  text: string;
  /** A button that leads on, such as to making the first entry. */
  action?: { label: string; onPress(): void };
}

/** The empty state of a list. */
export function EmptyList({ icon, title, text, action }: Props) {
  const t = useTheme();
  const s = useStyles(makeStyles);
  return (
    <View style={s.empty}>
      {icon && <Icon n={icon} s={32} c={t.mf} />}
      {!!title && <Text style={s.title}>{title}</Text>}
      <Text style={s.text}>{text}</Text>
      {action && (
        <View style={s.action}>
          <Botao primary {...action} />
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  // Binds theme and look once, so that each text style below gives just its size and extras.
  const f = fontOf(t, look);
  return {
    empty: { alignItems: 'center', gap: 8, paddingHorizontal: 32, paddingVertical: 56 },
    title: f(16, { maxWidth: '100%', fontWeight: '700', textAlign: 'center' }),
    text: f(14.5, { maxWidth: 340, lineHeight: 21, textAlign: 'center', color: t.mf }),
    action: { marginTop: 8 },
  };
});
