/*
 * Shows the second-factor panel in a sheet, with a client made from the app's session; finishing
 * the panel closes the sheet through the same `onClose`.
 */
import type { SheetProps } from '../../app/context';
import { SheetPage } from '../../ui/SheetPage';
import { useSegundoFator } from '../services/useSegundoFator';
import { SegundoFatorPainel } from './SegundoFatorPainel';

export function SegurancaSheet({ app, open, onClose }: SheetProps) {
  const cliente = useSegundoFator(app.session);
  return (
    <SheetPage open={open} onClose={onClose} title="Segurança">
      <SegundoFatorPainel cliente={cliente} onDone={onClose} />
    </SheetPage>
  );
}
