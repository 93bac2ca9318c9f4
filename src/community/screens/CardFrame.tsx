import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  /** The card's name for screen readers. */
  label: string;
  icon: IconName;
  /** What sort of card it is, in capitals. */
  kind: string;
  about?: string;
  /** At the right of the top line. */
  tag?: ReactNode;
  /** The error of the last action on the card. */
  error?: string;
  children: ReactNode;
}

/** The frame that all cards of a conversation share. It takes the width that its row gives it, up to 420. */
export function CardFrame({ label, icon, kind, about, tag, error, children }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="group" aria-label={label} style={s.card}>
      <View style={s.top}>
        <Icon n={icon} s={15} c={t.prt} />
        <Text style={s.about}>
          <Text style={s.kind}>{kind}</Text>
          {!!about && ` · ${about}`}
        </Text>
        {tag}
      </View>
      {children}
      <Outcome error={error} />
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    card: {
      gap: 8,
      width: '100%',
      maxWidth: 420,
      padding: 12,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: look === 'compact' ? 4 : t.radius,
      backgroundColor: t.card,
    },
    top: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    kind: f(11.5, { fontWeight: '700', letterSpacing: 0.6, color: t.prt }),
    about: f(12, { flex: 1, minWidth: 0, color: t.mf }),
  };
});
