import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { RowProps } from '../../rowContext';
import { cardOf } from './lineCards';
import { ThreadPill } from './ThreadPill';

/** A system line, or the card in its place, above the links to its threads. */
export function Notice({ c, row: { line, threads }, children }: RowProps & { children: ReactNode }) {
  const Card = cardOf(line);
  return (
    <View style={STYLE}>
      {Card ? <Card app={c.app} roomId={c.roomId} l={line} /> : children}
      {threads.map((thread) => (
        <ThreadPill key={thread.id} c={c} thread={thread} />
      ))}
    </View>
  );
}

const STYLE = { gap: 4, paddingHorizontal: 14, paddingTop: 8 } as const;
