/*
 * Lists the approved marketplace apps that people can install for themselves, and switches between
 * that list and one app's detail page inside the same sheet. Installing takes two steps, the row
 * and then the page, while removing acts straight from the row. Both end in `aplicar`, which sends
 * the change, patches the loaded list and goes back to it with a note. The rows and the page share
 * one action, and so its busy state and its error.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import type { SheetProps } from '../../app/context';
import { appFeatures } from '../../channels/channelApps';
import { type AppEntry, forUsers } from '../../community/apps';
import { Answered } from '../../ui/Answered';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { ListRow } from '../../ui/ListRow';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { AppDetail } from './AppDetail';

/** The apps of the marketplace that people install for themselves. */
export function AppsMeusSheet({ app: { api }, open, onClose }: SheetProps) {
  // Filtering inside the loader means that the list, its empty text and later patches all concern
  // the same reduced set.
  const list = useAnswer(
    async () => (await api.apps()).filter((one) => forUsers(one) && one.status === 'approved'),
    open,
    'Não deu para carregar os apps.',
  );
  const { busy, error, run, clear } = useAction(open);
  const { ok } = useTheme();
  const [note, setNote] = useState('');
  const [detail, setDetail] = useState<AppEntry | null>(null);

  const aplicar = (one: AppEntry, installed: boolean) =>
    run(async () => {
      setNote('');
      await api.setMyApp(one.id, installed);
      // Reached only when the server has taken the change, so a failure leaves the row as it was.
      // Just the matching entry is replaced by a copy, which saves another request, and the
      // default covers a list that has no value yet.
      list.change((apps = []) => apps.map((other) => (other.id === one.id ? { ...other, installed } : other)));
      // Leads back to the list, the only view that shows the note. A failed install skips this
      // step, so the detail page stays open with its error.
      setDetail(null);
      setNote(installed ? `${one.name} instalado para você (vale em todas as suas conversas).` : removed(one));
    }, 'Não deu certo. Tente de novo.');
  // Opens an app's page, or the list when given null. Messages are dropped on each move, so an
  // error from one app is not shown on the page of another.
  const show = (page: AppEntry | null) => {
    clear();
    setNote('');
    setDetail(page);
  };
  // Returns to the list before closing, because `detail` lives on while the component stays
  // mounted and the sheet would otherwise open on the old page next time.
  const close = () => {
    show(null);
    onClose();
  };

  if (detail)
    return (
      <SheetPage
        open={open}
        onClose={close}
        onBack={() => show(null)}
        title={`Instalar ${detail.name}`}
        text={detail.description}
      >
        <AppDetail app={detail} />
        <Outcome error={error} />
        <Botao label="Instalar para mim" primary busy={busy} onPress={() => aplicar(detail, true)} />
      </SheetPage>
    );
  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Apps instalados"
      text="Apps do marketplace que você liga só para você. Lembretes e Agendar já funcionam no celular (toque longo na mensagem, “+” do campo de escrita). Os demais abrem na web e no desktop, por enquanto."
    >
      <Outcome note={note} color={ok} error={error} />
      <Answered answer={list} empty="Nenhum app pessoal no marketplace ainda.">
        {(apps) => (
          <Framed>
            {apps.map((one) => (
              <AppRow key={one.id} app={one} busy={busy} onInstall={show} onRemove={(app) => aplicar(app, false)} />
            ))}
          </Framed>
        )}
      </Answered>
    </SheetPage>
  );
}

/**
 * `default` is a reserved word and cannot name a variable, hence `usual`. The second sentence is
 * added just for apps that carry this mark.
 */
const removed = ({ name, default: usual }: AppEntry): string =>
  `${name} tirado da sua conta.${usual ? ' É um app padrão: dá para instalar de novo quando quiser.' : ''}`;

interface RowProps {
  app: AppEntry;
  busy: boolean;
  onInstall(app: AppEntry): void;
  onRemove(app: AppEntry): void;
}

/**
 * Hands the whole entry to its callbacks. Installing merely opens the detail page, so that button
 * stays enabled during a request, while removing sends one at once and is disabled.
 */
function AppRow({ app, busy, onInstall, onRemove }: RowProps) {
  const s = useStyles(makeStyles);
  const { name, description, installed } = app;
  const features = appFeatures(app);
  return (
    <ListRow
      title={name}
      right={
        installed ? (
          <Botao
            small
            label="Tirar"
            name={`Tirar ${name} da minha conta`}
            disabled={busy}
            onPress={() => onRemove(app)}
          />
        ) : (
          <Botao small primary label="Instalar" name={`Instalar ${name}`} onPress={() => onInstall(app)} />
        )
      }
    >
      {!!description && (
        <Text numberOfLines={2} style={s.text}>
          {description}
        </Text>
      )}
      {!!features && (
        <Text numberOfLines={1} style={s.text}>
          {features}
        </Text>
      )}
    </ListRow>
  );
}

const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
}));
