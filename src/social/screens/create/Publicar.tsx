import type { AppContext } from '../../../app/context';
import { CriarGaleria } from '../../../media/screens/CriarGaleria';

export default function Publicar({ app: { nav } }: { app: AppContext }) {
  return <CriarGaleria modo="post" onFechar={nav.back} onCamera={nav.back} onAvancar={nav.back} />;
}
