/*
 * Switches one community feature of a channel on or off and picks the roles that may start
 * something in it. The part prop selects both the texts and the slice of the community settings,
 * so one component serves the forum, the events and the voice sessions. Writes go through
 * session.setCommunity as a patch, or as a function that builds the patch from the settings it
 * receives. While the forum is on, a second block edits its menu name and its categories, keeping
 * unsaved text in local state.
 */
import { useState } from 'react';
import { type CommunitySettings, FORUM_LABELS, ROLE_CHOICES } from '../../../community/features';
import { categoryId } from '../../../community/forum';
import { Group, Head, Notice, Row, Toggle } from '../../../ui/form/rows';
import { Pill, Pills } from '../../../ui/Pill';
import { Band, FieldLine, useRunOnce } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { roleLabel, toggleRoleIn } from '../../roles';
import { flipped, type SectionProps } from './parts';

/**
 * The state words agree with each name in gender and number because the two are joined into the
 * title: voice gives "Sessões de voz ligadas", forum gives "Fórum ligado". The text in others is
 * appended to the hint about choosing roles.
 */
const FEATURES = {
  forum: {
    name: 'Fórum',
    state: 'ligado',
    who: 'Quem abre tópico',
    others: 'Responder, todo mundo do canal responde.',
  },
  events: { name: 'Eventos', state: 'ligados', who: 'Quem marca evento', others: 'Todo mundo vê a agenda.' },
  voice: {
    name: 'Sessões de voz',
    state: 'ligadas',
    who: 'Quem começa uma sessão',
    others: 'Entrar numa sessão aberta, todo mundo entra.',
  },
};

/**
 * Both limits count what is in the input before it is trimmed, so spaces at the ends use up part
 * of the 24 or 30 characters.
 */
const LABEL_MAX = 24;
const CATEGORY_MAX = 30;

/** Whether a channel has its forum, its events or its voice sessions, and who starts one. */
export function Comunidade({ app, room, part }: SectionProps & { part: keyof CommunitySettings }) {
  // The hook below has to stay above the return for unregistered channels, because React needs the
  // same hooks in the same order when room.registered changes between renders.
  const { session } = app;
  const run = useRun();
  if (!room.registered) {
    return (
      <Notice
        title="Só em canal registrado"
        text="Fórum, eventos e sessões de voz são ligados quando o canal é registrado."
      />
    );
  }

  const { name, state, who, others } = FEATURES[part];
  // A missing roles value lights the pill for everybody; otherwise each pill is lit when its
  // letter is in the list. The switch writes the opposite field: while on is true a press sends
  // off: true, and the next press sends off: false.
  const { on, roles } = session.community(room.id)[part];
  // The new list is worked out from the settings passed to the updater, not from the roles this
  // render captured, so a toggle builds on the value being changed. The pill for everybody ignores
  // that value and writes an empty list.
  const setRoles = (change: (roles: string[] | null) => string[]) =>
    run(() => session.setCommunity(room.id, part, (now) => ({ roles: change(now[part].roles) })), 'Salvo');
  return (
    <>
      <Band />
      <Group>
        <Toggle
          title={`${name} ${state}`}
          hint={on ? 'Aparece no canal, junto da conversa.' : 'Escondido: ninguém vê nem usa.'}
          on={on}
          onChange={() => run(() => session.setCommunity(room.id, part, { off: on }), flipped(name, on, state))}
        />
        {on && (
          <Row column title={who} hint={`Escolha um ou mais cargos. ${others}`}>
            <Pills>
              <Pill label="Todo mundo do canal" on={!roles} onPress={() => setRoles(() => [])} />
              {ROLE_CHOICES.map((letter) => (
                <Pill
                  key={letter}
                  label={roleLabel(letter)}
                  on={!!roles?.includes(letter)}
                  onPress={() => setRoles((now) => toggleRoleIn(now, letter))}
                />
              ))}
            </Pills>
          </Row>
        )}
        {part === 'voice' && session.modeFlags(room.id).N && (
          <Row hint="O canal não permite chamadas (Áudio e vídeo), então as sessões de voz não abrem." />
        )}
      </Group>
      {part === 'forum' && on && <ForumOptions app={app} room={room} />}
    </>
  );
}

/**
 * Mounted only while the forum is on, so switching the forum off discards a half-typed name or
 * category.
 */
function ForumOptions({ app: { session }, room: { id } }: SectionProps) {
  const run = useRun();
  const adding = useRunOnce();
  const { label, categories } = session.community(id).forum;
  // A draft copied from the label at mount. A label changed elsewhere later does not overwrite it.
  // The save button needs a draft that is not blank and, once trimmed, differs from the label.
  const [name, setName] = useState(label);
  const [typed, setTyped] = useState('');

  const rename = (next: string) => run(() => session.setCommunity(id, 'forum', { label: next }), `Agora é ${next}`);
  // Adding and removing both pass through here. The patch carries only the categories, computed
  // from the list the updater receives, so callers describe a change to the list instead of
  // supplying a finished one.
  const change = (next: (now: typeof categories) => typeof categories) =>
    session.setCommunity(id, 'forum', ({ forum }) => ({ categories: next(forum.categories) }));
  // Trimmed on each render, because the button's readiness, the stored name and the success text
  // must all use the same form. Three spaces count as nothing typed and leave the button off.
  const added = typed.trim();
  const add = async () => {
    const ids = (all: typeof categories) => all.map((category) => category.id);
    // The id is derived inside the updater, from the new name and the ids in the very list being
    // extended. Taking the ids from the rendered list could miss a category that was added in the
    // meantime.
    await change((now) => [...now, { id: categoryId(added, ids(now)), name: added }]);
    // Reached only when the write succeeds. A rejection leaves the text in the field for another
    // try.
    setTyped('');
  };
  return (
    <>
      <Head>Nome no menu</Head>
      <Group>
        <Row column hint="Como aparece no canal e no topo da tela.">
          <Pills>
            {FORUM_LABELS.map((usual) => (
              <Pill
                key={usual}
                label={usual}
                on={usual === label}
                onPress={() => {
                  // The draft follows the pill, so the text field shows the chosen name at once
                  // and its save button goes off when the label catches up.
                  setName(usual);
                  rename(usual);
                }}
              />
            ))}
          </Pills>
          <FieldLine
            label="Nome do fórum"
            placeholder="Outro nome"
            maxLength={LABEL_MAX}
            value={name}
            onChangeText={setName}
            button="Salvar"
            ready={!!name.trim() && name.trim() !== label}
            onUse={() => rename(name.trim())}
          />
        </Row>
      </Group>
      <Head>Categorias</Head>
      <Group>
        <Row column hint={`Quem pergunta escolhe a categoria; no ${label.toLowerCase()} dá para filtrar por elas.`}>
          <Pills>
            {!categories.length && <Pill label="Nenhuma ainda" on={false} />}
            {categories.map((category) => (
              <Pill
                key={category.id}
                on
                label={category.name}
                onRemove={() =>
                  run(() => change((now) => now.filter((one) => one.id !== category.id)), `${category.name} apagada`)
                }
              />
            ))}
          </Pills>
          <FieldLine
            label="Nova categoria"
            placeholder="Nova categoria (ex.: Dúvidas de React)"
            maxLength={CATEGORY_MAX}
            value={typed}
            onChangeText={setTyped}
            button="Criar"
            ready={!!added && !adding.busy}
            onUse={() => adding.run(add, `Categoria ${added} criada`)}
          />
        </Row>
      </Group>
    </>
  );
}
