/*
 * Puts theme content into an automatically sized sheet whose title is both heading and label, and
 * whose "x" button calls the same `onClose` as the sheet.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { IconBtn } from '../../ui/IconBtn';
import { Sheet } from '../../ui/Sheet';
import { SheetHead } from '../../ui/SheetHead';
import { styles, useStyles } from '../../ui/theme';

export function ThemeSheet({ title, onClose, children }: { title: string; onClose(): void; children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <Sheet open onClose={onClose} label={title} height="auto">
      <SheetHead title={title} right={<IconBtn soft n="x" label="Fechar" onPress={onClose} />} />
      <View style={s.content}>{children}</View>
    </Sheet>
  );
}

/**
 * `flexShrink: 1` lets the content give way when the sheet has less room than it; React Native's
 * default is 0.
 */
const makeStyles = styles(() => ({
  content: { flexShrink: 1, gap: 14, paddingHorizontal: 20, paddingTop: 10, paddingBottom: 12 },
}));
