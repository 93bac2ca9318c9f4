import type { ReactNode, Ref } from 'react';
import { type DimensionValue, ScrollView, type ScrollViewInstance, View } from 'react-native';
import { Paragraph } from './Paragraph';
import { Sheet } from './Sheet';
import { SheetHead, type SheetHeadProps } from './SheetHead';
import { styles, useStyles } from './theme';
import { useBack } from './useBack';

interface BodyProps extends SheetHeadProps {
  /** What the sheet is for. */
  text?: string;
  /** What stays in view below the part that scrolls. */
  foot?: ReactNode;
  /** Makes the body focusable: without a control in it, the keyboard could not scroll it. */
  focusable?: boolean;
  scrollRef?: Ref<ScrollViewInstance>;
  children?: ReactNode;
}

interface Props extends BodyProps {
  open: boolean;
  onClose(): void;
  height?: DimensionValue;
}

/** A sheet whose head and foot stay while what is between them scrolls. */
export function SheetPage({ open, onClose, height = 'auto', ...body }: Props) {
  useBack(() => body.onBack?.(), open && !!body.onBack);
  return (
    <Sheet open={open} onClose={onClose} label={body.title} height={height}>
      <SheetBody key={body.title} {...body} />
    </Sheet>
  );
}

/** The inside of a `SheetPage`, for a sheet whose pages are components of their own. */
export function SheetBody({ text, foot, focusable, scrollRef, children, ...head }: BodyProps) {
  const s = useStyles(makeStyles);
  return (
    <>
      <SheetHead {...head} />
      <ScrollView
        ref={scrollRef}
        tabIndex={focusable ? 0 : undefined}
        contentContainerStyle={s.content}
        keyboardShouldPersistTaps="handled"
      >
        {text && <Paragraph>{text}</Paragraph>}
        {children}
      </ScrollView>
      {foot && <View style={s.foot}>{foot}</View>}
    </>
  );
}

const makeStyles = styles((t) => ({
  content: { gap: 16, paddingHorizontal: 20, paddingTop: 6, paddingBottom: 24 },
  foot: { gap: 8, paddingHorizontal: 20, paddingTop: 12, borderTopWidth: 1, borderTopColor: t.bd },
}));
