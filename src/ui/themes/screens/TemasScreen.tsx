import type { SheetProps } from '../../../app/context';
import { SlideIn } from '../../../platform/SlideIn';
import { Layer } from '../../Layer';
import { Page } from '../../Page';
import { useBack } from '../../useBack';
import { Temas } from './Temas';

/** The themes over the whole screen. Going back leaves them from anywhere inside. */
export function TemasScreen({ app, open, onClose }: SheetProps) {
  useBack(onClose, open);
  if (!open) return null;
  return (
    <Layer label="Aparência">
      <SlideIn style={{ flex: 1 }}>
        <Page>
          <Temas app={app} onClose={onClose} />
        </Page>
      </SlideIn>
    </Layer>
  );
}
