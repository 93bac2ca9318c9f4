import type { ReactNode } from 'react';
import { SlideIn } from '../platform/views/SlideIn';
import { Layer } from './Layer';
import { Page } from './Page';
import { useBack } from './useBack';

interface Props {
  open: boolean;
  onClose(): void;
  /** What a screen reader calls it. */
  label: string;
  children: ReactNode;
}

/** A whole page that slides over the screen. Its children are mounted only while it is open. */
export function Panel({ open, onClose, label, children }: Props) {
  useBack(onClose, open);
  if (!open) return null;
  return (
    <Layer label={label}>
      <SlideIn style={{ flex: 1 }}>
        <Page>{children}</Page>
      </SlideIn>
    </Layer>
  );
}
