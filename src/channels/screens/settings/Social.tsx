/*
 * Lets operators choose who may enter and follow a channel, who sees and makes its posts, and what
 * its screen shows. The page keeps no draft: each control displays the value read from the session
 * and writes its change at once through `run`. Most controls build their patch during the render
 * with `save`, while the role pills compute theirs from the roles handed to them at the write. The
 * display switches come from a table, so that a new one needs a row there and a setting of the
 * same name in the session.
 */
import { CHANNEL_AUDIENCES, type ChannelSocialPatch } from '../../../social/channelSocial';
import { POST_KIND_LABEL, POST_KINDS } from '../../../social/posts';
import { OWNER_POWER } from '../../../text/levels';
import { Group, Head, Hint, Row, Toggle } from '../../../ui/form/rows';
import { Pill, Pills } from '../../../ui/Pill';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { roleLabel, toggleRoleIn } from '../../roles';
import type { SectionProps } from './parts';

/**
 * Shared by the rows of the table that change the list of people.
 */
const PEOPLE_SAVED = 'Lista de pessoas atualizada';
/**
 * Used by the `rolesAsOp` switch and by the pills that choose who publishes.
 */
const ROLES_SAVED = 'Cargos atualizados';

/** What the channel's screen shows: the setting, its stored name, and its words. */
const DISPLAY = [
  [
    'activityBar',
    'activity_bar',
    'Barra de atividades',
    'Mostra sessões de voz ao vivo e o próximo evento.',
    'Barra de atividades atualizada',
  ],
  [
    'voiceInPeople',
    'voice_in_people',
    'Quem está em voz na lista de pessoas',
    'Agrupa quem está em chamada, com o botão de participar.',
    PEOPLE_SAVED,
  ],
  [
    'eventsAbove',
    'events_above',
    'Eventos no topo da lista de pessoas',
    'Os eventos ficam acima das sessões de voz e dos cargos.',
    PEOPLE_SAVED,
  ],
  [
    'voiceBelowRoles',
    'voice_below_roles',
    'Sessões de voz abaixo dos cargos',
    'Desligado, as sessões de voz ficam acima dos cargos.',
    PEOPLE_SAVED,
  ],
  [
    'rolesAsOp',
    'roles_as_op',
    'Mostrar todos os cargos como @',
    'Só muda a aparência da lista; o cargo real de cada pessoa não muda.',
    ROLES_SAVED,
  ],
  [
    'nextEventOnJoin',
    'next_event_on_join',
    'Mostrar o próximo evento ao entrar',
    'Quem entra vê o próximo evento aberto, com descrição e link, até fechar.',
    'Próximo evento atualizado',
  ],
] as const;

/**
 * The table's first column reads the value and its second names the field to write:
 * `voiceInPeople` is read from `now`, but sent as `voice_in_people` inside `display`. Swapping the
 * two would break both the reading and the writing.
 */
export function Social({ app: { session }, room: { id } }: SectionProps) {
  const run = useRun();
  const now = session.channelSocial(id);
  // Only hides the `rolesAsOp` switch from those below `OWNER_POWER`; the other switches do not
  // depend on it.
  const isFounder = session.powerOf(id, session.userId) >= OWNER_POWER;
  // Returns the handler instead of running it, so it can be called while rendering. The patch
  // therefore holds the opposite of the value on the screen: with `verifiedOnly` true, a press
  // sends `verified_only: false` and tells that anyone may enter.
  const save = (patch: ChannelSocialPatch, okText: string) => () =>
    run(() => session.setChannelSocial(id, patch), okText);
  // Passes a function because the whole list of roles is written. A list fixed at render would
  // lose one of two quick taps: starting from none, "o" and then "v" would send "o" and then only
  // "v".
  const flipRole = (letter: string) =>
    session.setChannelSocial(id, ({ postRoles }) => ({ posts: { roles: toggleRoleIn(postRoles, letter) } }));
  // A patch carries just the part that changes, such as one kind of post under `privacy`. The
  // pills "q" and "a" are lit and disabled whatever `postRoles` holds, since the administrator and
  // those above always publish. `slice(2)` drops the first two characters of the role's label.
  return (
    <>
      <Head>Quem entra e quem segue</Head>
      <Group>
        <Toggle
          title="Somente usuários verificados entram"
          hint="Verificado é quem teve os documentos conferidos pela gestão da rede. Ter login não basta. Quem tem cargo entra sempre."
          on={now.verifiedOnly}
          onChange={save(
            { verified_only: !now.verifiedOnly },
            now.verifiedOnly ? 'Qualquer pessoa entra' : 'Só verificados entram',
          )}
        />
        <Toggle
          title="Somente verificados podem seguir"
          hint="Seguidor vê as publicações do canal, mas não vê o chat."
          on={now.followersVerified}
          onChange={save({ followers_verified: !now.followersVerified }, 'Seguidores atualizados')}
        />
      </Group>

      <Head>Quem vê as publicações feitas pelo canal</Head>
      <Group>
        {POST_KINDS.map((kind) => (
          <Row column key={kind} title={POST_KIND_LABEL[kind]}>
            <Pills>
              {CHANNEL_AUDIENCES.map(({ id: audience, label }) => (
                <Pill
                  key={audience}
                  label={label}
                  on={now.privacy[kind] === audience}
                  onPress={save(
                    { posts: { privacy: { [kind]: audience } } },
                    `${POST_KIND_LABEL[kind]}: ${label.toLowerCase()}`,
                  )}
                />
              ))}
            </Pills>
          </Row>
        ))}
      </Group>

      <Head>Quem publica pelo canal</Head>
      <Group>
        <Row column hint="O administrador sempre publica. Escolha os cargos que também podem.">
          <Pills>
            {[...'qaohv'].map((letter) => (
              <Pill
                key={letter}
                label={roleLabel(letter).slice(2)}
                on={'qa'.includes(letter) || now.postRoles.includes(letter)}
                disabled={'qa'.includes(letter)}
                onPress={() => run(() => flipRole(letter), ROLES_SAVED)}
              />
            ))}
          </Pills>
        </Row>
      </Group>

      <Head>Tela do canal</Head>
      <Group>
        {DISPLAY.filter(([setting]) => setting !== 'rolesAsOp' || isFounder).map(
          ([setting, stored, title, hint, okText]) => (
            <Toggle
              key={setting}
              title={title}
              hint={hint}
              on={now[setting]}
              onChange={save({ display: { [stored]: !now[setting] } }, okText)}
            />
          ),
        )}
        <Toggle
          title="Fórum também na conversa"
          hint="Tópico novo e resposta no fórum aparecem como uma linha na conversa."
          on={now.forumInChat}
          onChange={save({ forum_in_chat: !now.forumInChat }, 'Fórum atualizado')}
        />
      </Group>
      <Hint>Cargos personalizados que publicam ficam na web por enquanto.</Hint>
    </>
  );
}
