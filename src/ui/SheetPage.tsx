import type { ReactNode, Ref } from 'react';
import { type DimensionValue, ScrollView, type ScrollViewInstance, Text, View } from 'react-native';
import { IconBtn } from './IconBtn';
import { Paragraph } from './Paragraph';
import { Sheet } from './Sheet';
import { styles, useStyles } from './theme';
import { useBack } from './useBack';

interface Props {
  open: boolean;
  onClose(): void;
  title: string;
  /** What the sheet is for. */
  text?: string;
  height?: DimensionValue;
  /** Leads back to another page of the same sheet. */
  onBack?(): void;
  /** What stands beside the title. */
  right?: ReactNode;
  /** What stays in view below the part that scrolls. */
  foot?: ReactNode;
  scrollRef?: Ref<ScrollViewInstance>;
  children?: ReactNode;
}

/** A sheet that begins with its title and scrolls. */
export function SheetPage({
  open,
  onClose,
  title,
  text,
  height = 'auto',
  onBack,
  right,
  foot,
  scrollRef,
  children,
}: Props) {
  const s = useStyles(makeStyles);
  useBack(() => onBack?.(), open && !!onBack);
  return (
    <Sheet open={open} onClose={onClose} label={title} height={height}>
      <ScrollView key={title} ref={scrollRef} contentContainerStyle={s.content} keyboardShouldPersistTaps="handled">
        <View style={s.heading}>
          {onBack && <IconBtn n="back" label="Voltar" onPress={onBack} />}
          <Text role="heading" aria-level={2} style={s.title}>
            {title}
          </Text>
          {right}
        </View>
        {text && <Paragraph>{text}</Paragraph>}
        {children}
      </ScrollView>
      {foot && <View style={s.foot}>{foot}</View>}
    </Sheet>
  );
}

const makeStyles = styles((t) => ({
  content: { gap: 16, paddingHorizontal: 20, paddingTop: 8, paddingBottom: 28 },
  foot: { gap: 8, paddingHorizontal: 20, paddingTop: 12, borderTopWidth: 1, borderTopColor: t.bd },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: {
    flex: 1,
    fontFamily: t.display,
    fontSize: 21,
    fontWeight: '700',
    color: t.fg,
  },
}));
