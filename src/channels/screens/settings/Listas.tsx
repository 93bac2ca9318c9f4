/*
 * Shows the channel's mask lists, each with a field to add an entry and a button on each row to
 * remove one. The entries are computed on each render from the session's mode state and its banned
 * users. Changes go out as channel modes, and no local copy of the list is edited.
 */
import { useEffect, useState } from 'react';
import { Text } from 'react-native';
import { Btn } from '../../../ui/form/controls';
import { Group, Head, Row } from '../../../ui/form/rows';
import { FieldLine } from '../../../ui/settings/parts';
import { useTheme } from '../../../ui/theme';
import { MASK_LISTS, type MaskEntry, maskLists } from '../../settings';
import { type SectionProps, useMode } from './parts';

export function Listas(section: SectionProps) {
  const { session } = section.app;
  const { id } = section.room;
  // Runs at mount and again only when the session or the channel changes.
  useEffect(() => session.loadMembers(id), [session, id]);
  const lists = maskLists(session.modesState(id), session.bannedUsers(id));
  return MASK_LISTS.map((list) => <MaskList key={list.mode} {...section} list={list} entries={lists[list.mode]} />);
}

interface Props extends SectionProps {
  list: (typeof MASK_LISTS)[number];
  entries: MaskEntry[];
}

/**
 * Rows are keyed by the mode argument. If two entries share one, the row keeps the first one's
 * place and the last one's label. Removal sends that argument, not the label on screen.
 */
function MaskList({ list: { mode, title, hint }, entries, ...section }: Props) {
  const t = useTheme();
  const changeMode = useMode(section);
  const [typed, setTyped] = useState('');
  const add = async () => {
    // The field is emptied only after success, and only if it still holds what was sent. Send
    // "ana", type "bia" while waiting, and "bia" stays.
    if (await changeMode('+', mode, `Adicionado em +${mode}`, typed.trim()))
      setTyped((now) => (now === typed ? '' : now));
  };
  // Deduplicated: somebody can be banned in the room and stand in the list of masks too.
  const rows = new Map(entries.map(({ arg, label }) => [arg, label]));
  return (
    <>
      <Head>{title}</Head>
      <Group>
        <Row column hint={`+${mode} · ${hint}`}>
          <FieldLine
            label={`Adicionar em ${title}`}
            placeholder="apelido ou máscara"
            autoCorrect={false}
            value={typed}
            onChangeText={setTyped}
            button="Adicionar"
            ready={!!typed.trim()}
            onUse={add}
          />
        </Row>
        {!rows.size && <Row hint="Ninguém na lista." />}
        {[...rows].map(([arg, label]) => (
          <Row key={arg}>
            <Text numberOfLines={1} style={{ flex: 1, fontFamily: t.mono, fontSize: 14, color: t.fg }}>
              {label}
            </Text>
            <Btn
              small
              label="Tirar"
              name={`Tirar ${label}`}
              onPress={() => changeMode('-', mode, `Tirado de +${mode}`, arg)}
            />
          </Row>
        ))}
      </Group>
    </>
  );
}
