import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { SheetProps } from '../../../app/context';
import { SlideIn } from '../../../platform/SlideIn';
import { Layer } from '../../Layer';
import { Page } from '../../Page';
import { useBack } from '../../useBack';
import { Temas } from './Temas';

/** The themes over the whole screen. Going back leaves them from anywhere inside. */
export function TemasScreen({ app, open, onClose }: SheetProps) {
  const { top, bottom } = useSafeAreaInsets();
  useBack(onClose, open);
  if (!open) return null;
  return (
    <Layer label="Aparência">
      <SlideIn style={{ flex: 1 }}>
        <Page>
          <View style={{ flex: 1, paddingTop: top, paddingBottom: bottom }}>
            <Temas app={app} onClose={onClose} />
          </View>
        </Page>
      </SlideIn>
    </Layer>
  );
}
