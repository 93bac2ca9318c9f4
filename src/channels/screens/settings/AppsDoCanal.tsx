/*
 * Offers the marketplace apps with a switch each and lists the channel's own apps below with their
 * status. Both lists come from one request that channelAppLists splits, but whether an app is on
 * is read from the session's installed ids. A flip therefore changes the session through
 * setChannelApp and doesn't reload the lists.
 */
import { dotted } from '../../../base/strings';
import type { AppEntry } from '../../../community/apps';
import { APPS_MAX } from '../../../session/channel/channelSettings';
import { Group, Head, Hint, Row, Toggle } from '../../../ui/form/rows';
import { AnsweredRows } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { useAnswer } from '../../../ui/useAnswer';
import { appFeatures, appPermissionsText, channelAppLists } from '../../channelApps';
import type { SectionProps } from './parts';

/**
 * Puts each part on its own line and drops the empty ones, so an entry with only a description and
 * permissions gives two lines with no gap between them. The "Pode:" prefix appears only when there
 * are permissions to name.
 */
function described(entry: AppEntry): string {
  const may = appPermissionsText(entry);
  return [entry.description, appFeatures(entry), may && `Pode: ${may}`].filter(Boolean).join('\n');
}

export function AppsDoCanal({ app: { session, api }, room }: SectionProps) {
  const run = useRun();
  const answer = useAnswer(async () => channelAppLists(await api.apps(room.id), room.id));
  const installed = session.installedApps(room.id);
  // Empty until the answer has arrived, which keeps the heading of this section hidden as well.
  const own = answer.value?.own ?? [];

  const flip = ({ id, name }: AppEntry) => {
    // Read once per tap, so the check, the change and the message agree even if the installed list
    // changes meanwhile.
    const wasOn = installed.includes(id);
    const change = () => {
      // Throws inside the function given to run, so the refusal is reported in the same way as a
      // failed request. With exactly APPS_MAX apps installed another can't be turned on, but
      // turning one off skips the check and frees a place.
      if (!wasOn && installed.length >= APPS_MAX)
        throw new Error(`este canal já tem ${APPS_MAX} apps; desative um para ativar outro`);
      return session.setChannelApp(room.id, id, !wasOn);
    };
    run(change, wasOn ? `${name} desativado` : `${name} ativado neste canal`);
  };
  return (
    <>
      <Head>Marketplace</Head>
      <Group>
        <AnsweredRows answer={{ ...answer, value: answer.value?.market }} empty="Nenhum app no marketplace ainda.">
          {(entry) => (
            <Toggle
              key={entry.id}
              title={entry.name}
              hint={described(entry)}
              on={installed.includes(entry.id)}
              onChange={() => flip(entry)}
            />
          )}
        </AnsweredRows>
      </Group>
      {own.length > 0 && (
        <>
          <Head>Apps deste canal</Head>
          <Group>
            {own.map((entry) => {
              // Any status other than 'approved' reads as waiting for the team.
              const status = entry.status === 'approved' ? 'ativo' : 'aguardando a equipe';
              return <Row key={entry.id} title={entry.name} hint={dotted(status, appFeatures(entry))} />;
            })}
          </Group>
        </>
      )}
      <Hint>
        Apps rodam isolados: não leem as conversas nem a conta de ninguém. Só fazem o que a equipe aprovou na revisão.
      </Hint>
    </>
  );
}
