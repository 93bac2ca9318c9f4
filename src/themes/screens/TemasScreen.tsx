/*
 * Wraps the theme page in a Panel; the panel and the page's back button share one onClose.
 */
import type { SheetProps } from '../../app/context';
import { Panel } from '../../ui/Panel';
import { Temas } from './Temas';

/** The themes over the whole screen. */
export function TemasScreen({ app, open, onClose }: SheetProps) {
  return (
    <Panel label="Aparência" open={open} onClose={onClose}>
      <Temas app={app} onClose={onClose} />
    </Panel>
  );
}
