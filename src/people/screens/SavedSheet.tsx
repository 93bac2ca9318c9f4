/*
 * Draws a sheet of fixed height with a title and one line of text.
 */
import type { SheetProps } from '../../app/context';
import { SheetPage } from '../../ui/SheetPage';

export const SavedSheet = ({ open, onClose }: SheetProps) => (
  <SheetPage
    open={open}
    onClose={onClose}
    title="Salvos"
    text="Stories, publicações e mensagens que você salvar aparecem aqui."
    height={260}
  />
);
