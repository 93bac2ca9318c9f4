/*
 * Shows a sheet that switches between the list of aliases and the form for a new one. The sheet
 * owns the draft and hands it to the form, which reports every change back, so the draft outlives
 * the form. Going back keeps what was typed; saving or closing the sheet clears it. The list reads
 * the aliases from the session and removes them through it.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import type { SheetProps } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { ActionButton } from '../../ui/ActionButton';
import { Fmt } from '../../ui/Fmt';
import { Framed } from '../../ui/Framed';
import { Labelled } from '../../ui/Labelled';
import { ListRow } from '../../ui/ListRow';
import { MenuRow } from '../../ui/MenuRow';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';
import { type AliasDraft, NewAlias } from './NewAlias';

/** The user's own aliases and those that everybody has, with a form for new ones, which it may begin with. */
export function AliasesSheet({ app: { session }, open, onClose, creates = false }: SheetProps & { creates?: boolean }) {
  // `creates` only sets the first state. After a save or a close the sheet shows the list, even if
  // the prop is still true.
  const [creating, setCreating] = useState(creates);
  const [draft, setDraft] = useState<AliasDraft>({ text: '', name: '', style: { bold: true } });
  // Clears the text and the name but keeps the style, so the next alias begins with the look
  // chosen last.
  const empty = () => {
    setCreating(false);
    setDraft({ ...draft, text: '', name: '' });
  };
  const close = () => {
    empty();
    onClose();
  };
  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Aliases"
      text="Atalhos que viram texto quando você digita /nome. Valem em todos os seus aparelhos."
      height="90%"
    >
      {creating ? (
        <NewAlias
          session={session}
          draft={draft}
          onDraft={setDraft}
          onBack={() => setCreating(false)}
          onSaved={empty}
        />
      ) : (
        <AliasList session={session} onCreate={() => setCreating(true)} />
      )}
    </SheetPage>
  );
}

function AliasList({ session, onCreate }: { session: ChatSession; onCreate(): void }) {
  const own = useSession(session, (of) => of.aliasDefs());
  const action = useAction();
  // Both lists share one action, so there is a single place for its error, below them. The default
  // aliases are removed by the same call as the user's own.
  const removal = { action, apagar: (name: string) => session.removeAlias(name) };
  return (
    <>
      <Framed>
        <MenuRow icon="plus" label="Novo alias" onPress={onCreate} />
      </Framed>
      {own.size > 0 && (
        <Labelled label="Meus aliases">
          <Aliases of={own} {...removal} />
        </Labelled>
      )}
      <Labelled label="Padrão">
        <Aliases of={session.defaultAliases()} {...removal} />
      </Labelled>
      <Outcome error={action.error} />
    </>
  );
}

interface AliasesProps {
  of: ReadonlyMap<string, { text: string }>;
  action: ReturnType<typeof useAction>;
  apagar(name: string): Promise<unknown>;
}

function Aliases({ of, action, apagar }: AliasesProps) {
  const s = useStyles(makeStyles);
  // Avoids an empty frame. It has to come after `useStyles`, since hooks must run in the same
  // order on every render.
  if (!of.size) return null;
  return (
    <Framed>
      {[...of].map(([name, { text }]) => (
        <ListRow
          key={name}
          title={`/${name}`}
          right={
            <ActionButton small label="Apagar" name={`Apagar /${name}`} action={action} change={() => apagar(name)} />
          }
        >
          <Text numberOfLines={2} style={s.text}>
            <Fmt text={text} />
          </Text>
        </ListRow>
      ))}
    </Framed>
  );
}

const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.fg },
}));
