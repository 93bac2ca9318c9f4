import { memo } from 'react';
import type { RoomEntry } from '../../../session/records';
import { Guard } from '../../../ui/Guard';
import { Paragraph } from '../../../ui/Paragraph';
import type { RowProps } from '../../rowContext';
import { ChannelRow } from './ChannelRow';
import { DayLine } from './DayLine';
import { DmBubble } from './DmBubble';
import { GroupMsg } from './GroupMsg';
import { IrcColLine } from './IrcColLine';
import { IrcInlineLine } from './IrcInlineLine';

const MODERN = { channel: ChannelRow, dm: DmBubble, group: GroupMsg };

interface Props extends RowProps {
  kind: RoomEntry['kind'];
}

/** One row of a conversation. Memoized: it renders again only when the row or the context changes. */
export const TimelineRow = memo(function TimelineRow({ c, row, kind }: Props) {
  const Layout = c.app.irc ? (kind === 'channel' ? IrcColLine : IrcInlineLine) : MODERN[kind];
  return (
    <Guard about={row} instead={unshown}>
      {row.opensDay && <DayLine at={row.line.ts} />}
      <Layout c={c} row={row} />
    </Guard>
  );
});

const unshown = () => (
  <Paragraph style={{ paddingHorizontal: 16, paddingVertical: 6 }}>Não deu para mostrar esta mensagem.</Paragraph>
);
