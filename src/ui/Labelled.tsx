import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Label } from './Label';

/** A part of a form or a page under its own small heading. */
export function Labelled({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={{ gap: 8 }}>
      <Label>{label}</Label>
      {children}
    </View>
  );
}
