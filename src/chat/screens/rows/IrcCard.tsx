import { View } from 'react-native';
import type { RowProps } from '../../rowContext';
import { LinePress } from './LinePress';
import { cardOf } from './lineCards';

/** A card between the lines of the compact look. An event is no message, and has no sheet. */
export function IrcCard({ c, row: { line: l } }: RowProps) {
  const Card = cardOf(l)!;
  const card = <Card app={c.app} roomId={c.roomId} l={l} />;
  if (l.event) return <View style={MARGIN}>{card}</View>;
  return (
    <LinePress c={c} l={l} style={MARGIN}>
      {card}
    </LinePress>
  );
}

const MARGIN = { paddingHorizontal: 10, paddingVertical: 4 } as const;
