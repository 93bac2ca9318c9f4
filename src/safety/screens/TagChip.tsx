/*
 * Draws a tag in the alert tone or the plain one.
 */
import { Tag } from '../../ui/Tag';

export const TagChip = ({ text, alert }: { text: string; alert?: boolean }) => (
  <Tag label={text} tone={alert ? 'alert' : 'plain'} />
);
