import type { ComponentType } from 'react';
import type { AppContext } from '../../../app/context';
import { AppCard } from '../../../community/screens/AppCard';
import { ElementoView } from '../../../community/screens/ElementoView';
import { EventCard } from '../../../community/screens/events/EventCard';
import { GameCardView } from '../../../community/screens/GameCardView';
import { PollCard } from '../../../community/screens/PollCard';
import type { ChatLine } from '../../../session/records';

/** The row gives a card its place, width and margins in both looks; the card reads the look with its styles. */
export interface LineCardProps {
  app: AppContext;
  roomId: string;
  l: ChatLine;
}

/**
 * Cards that are drawn in place of a line's text, by the field that the line carries; the first match wins. A line that
 * matches none shows its text.
 */
const LINE_CARDS: [carries: keyof ChatLine, Card: ComponentType<LineCardProps>][] = [
  ['event', EventCard],
  ['poll', PollCard],
  ['card', AppCard],
  ['location', ElementoView],
  ['contact', ElementoView],
  ['gameCard', GameCardView],
];

export const cardOf = (line: ChatLine): ComponentType<LineCardProps> | undefined =>
  line.removed ? undefined : LINE_CARDS.find(([carries]) => line[carries])?.[1];
