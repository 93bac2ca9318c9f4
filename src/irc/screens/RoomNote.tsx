import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  icon: IconName;
  text: string;
  warns?: boolean;
  /** An action, such as a button to try again. */
  children?: ReactNode;
}

/** A bar under a room's header that tells of its ties to another network. */
export function RoomNote({ icon, text, warns, children }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="note" style={[s.bar, warns && s.warning]}>
      <Icon n={icon} s={14} c={warns ? t.wa : t.mf} />
      <Text style={[s.text, warns && s.bold]}>{text}</Text>
      {children}
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.sec,
  },
  warning: { backgroundColor: `${t.wa}1A` },
  text: { flex: 1, fontFamily: t.font, fontSize: 12.5, lineHeight: 17, color: t.mf },
  bold: { fontWeight: '700', color: t.fg },
}));
