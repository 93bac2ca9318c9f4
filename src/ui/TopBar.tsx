import { type ComponentProps, type ReactNode, useContext } from 'react';
import { Pressable, Text, useWindowDimensions, View } from 'react-native';
import { fontOf } from './font';
import { IconBtn } from './IconBtn';
import { usePageFocus } from './keepFocus';
import { LookContext, styles, useStyles } from './theme';

interface Props {
  onBack(): void;
  /** Where back leads, when it is worth saying. */
  backLabel?: string;
  /** A form has a cross instead of the arrow. */
  backIcon?: 'back' | 'x';
  lead?: ReactNode;
  title: string;
  sub?: ReactNode;
  /** For the names of channels. */
  mono?: boolean;
  /** A smaller title, where a picture and buttons leave it little room. */
  small?: boolean;
  right?: ReactNode;
  onTitle?(): void;
  /** What a screen reader calls the title's button; without one, another control does the same. */
  titleName?: string;
}

/** On a small phone the buttons stand closer, which leaves the title some room. */
export const useIsNarrow = () => useWindowDimensions().width < 360;

/** The bar at the top of a screen. */
export function TopBar({
  onBack,
  backLabel = 'Voltar',
  backIcon = 'back',
  lead,
  title,
  sub,
  mono,
  small,
  right,
  onTitle,
  titleName,
}: Props) {
  const s = useStyles(makeStyles);
  const isNarrow = useIsNarrow();
  usePageFocus(title);
  const heading = (
    <>
      {lead}
      <View style={s.titles}>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={1}
          style={mono ? s.monoTitle : small ? s.smallTitle : s.title}
        >
          {title}
        </Text>
        {typeof sub === 'string' ? (
          <Text numberOfLines={1} style={s.sub}>
            {sub}
          </Text>
        ) : (
          sub
        )}
      </View>
    </>
  );
  return (
    <View style={[s.bar, isNarrow && s.narrowBar]}>
      <IconBtn n={backIcon} label={backLabel} onPress={onBack} size={40} />
      {onTitle ? (
        <Pressable
          {...(titleName ? { role: 'button', 'aria-label': titleName } : { tabIndex: -1 })}
          onPress={onTitle}
          style={s.block}
        >
          {heading}
        </Pressable>
      ) : (
        <View style={s.block}>{heading}</View>
      )}
      {right && <View style={[s.right, isNarrow && s.narrowRight]}>{right}</View>}
    </View>
  );
}

/** The bar at the top of a conversation. */
export const RoomHead = (bar: Props) => <TopBar small {...bar} />;

/** A button at the right of a bar. */
export function HeadBtn(button: Omit<ComponentProps<typeof IconBtn>, 'soft' | 'size' | 'radius'>) {
  const isCompact = useContext(LookContext) === 'compact';
  return <IconBtn soft size={useIsNarrow() ? 32 : 36} radius={isCompact ? 6 : undefined} {...button} />;
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    bar: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      minHeight: 56,
      paddingLeft: 6,
      paddingRight: 12,
      paddingVertical: 6,
      borderBottomWidth: 1,
      borderBottomColor: t.bd,
      backgroundColor: t.card,
    },
    narrowBar: { paddingRight: 8 },
    block: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44, borderRadius: t.radiusSm },
    titles: { flex: 1 },
    title: f(17, { fontWeight: '700' }),
    smallTitle: f(15.5, { fontWeight: '700' }),
    monoTitle: f(15.5, { fontFamily: t.mono, fontWeight: '700' }),
    sub: f(12, { color: t.mf }),
    right: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    narrowRight: { gap: 3 },
  };
});
