import type { AppContext } from '../../../app/context';
import { Darkroom, Redondo } from '../../../media/screens/Darkroom';

export default function StoryViewer({ app: { nav } }: { app: AppContext }) {
  return (
    <Darkroom>
      <Redondo n="x" label="Fechar" onPress={nav.back} />
    </Darkroom>
  );
}
