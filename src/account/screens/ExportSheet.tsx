/*
 * Builds a JSON file with the user's data and hands it to the platform's share function. One
 * button runs the whole sequence through `useAction`, and the outcome is shown below it.
 */
import { useState } from 'react';
import type { SheetProps } from '../../app/context';
import { shareFile } from '../../platform/files/shareFile';
import { Botao } from '../../ui/Botao';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { useAction } from '../../ui/useAction';
import { buildMyDataExport, exportFileName } from '../services/dataExport';

export function ExportSheet({ app: { session, api }, open, onClose }: SheetProps) {
  const { busy, error, run } = useAction(open);
  const [note, setNote] = useState('');
  const save = () =>
    run(async () => {
      setNote('');
      // The API call is passed as a function, so the builder starts the request itself and can
      // turn its failure into part of the result.
      const data = await buildMyDataExport(session.client, () => api.exportMyData());
      await shareFile(exportFileName(session.userId), JSON.stringify(data, null, 2));
      // `produto_erro` marks a partial export: the file has already been shared by then, and the
      // note tells the user what is absent from it. If building or sharing throws, no note is set
      // and the error is shown instead.
      setNote(data.produto_erro ? `Arquivo gerado, mas sem os dados da API: ${data.produto_erro}` : 'Arquivo gerado.');
    }, 'não deu para gerar o arquivo');
  return (
    <SheetPage
      open={open}
      onClose={onClose}
      title="Exportar meus dados"
      text="Perfil, apelidos, amizades, quem você segue, publicações, denúncias que você fez, apps instalados, lembretes, preferências e aparelhos, num arquivo JSON."
    >
      <Paragraph>
        As mensagens não entram: as cifradas só existem nos seus aparelhos, e cada conversa pode ser exportada pelo
        Matrix.
      </Paragraph>
      <Botao label="Exportar meus dados" primary busy={busy} onPress={save} />
      <Outcome error={error} note={note} />
    </SheetPage>
  );
}
