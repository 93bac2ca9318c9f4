/*
 * Creates, lists and deletes a channel's webhooks. The list comes from the API and is loaded again
 * after each creation or deletion, so it is never patched by hand. A created webhook is also kept
 * in local state together with its URL, which is shown under the form until another one replaces
 * it or that webhook is deleted.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import type { Webhook } from '../../../api/agents';
import { counted } from '../../../base/strings';
import { Btn, Code } from '../../../ui/form/controls';
import { Group, Head, Note, Row } from '../../../ui/form/rows';
import { AnsweredRows, FieldLine, useRunOnce } from '../../../ui/settings/parts';
import { useAnswer } from '../../../ui/useAnswer';
import { WEBHOOK_NAME_MAX } from '../../webhooks';
import { when } from '../../when';
import type { SectionProps } from './parts';

const described = ({ created, uses, last_used }: Webhook): string =>
  `criada em ${when(created)} · ${counted(uses, 'mensagem', 'mensagens')} · último uso: ${when(last_used)}`;

/** The channel's webhooks: secret addresses through which other systems write into it. */
export function Integracoes({ app: { api }, room }: SectionProps) {
  // One at a time: an address is shown only once, and a second one would replace it before anybody has copied it.
  const creating = useRunOnce();
  // Shared by all rows, so one running deletion disables each delete button. It is separate from
  // creating, which does not wait for it.
  const deleting = useRunOnce();
  const webhooks = useAnswer(() => api.webhooks(room.id));
  const [name, setName] = useState('');
  // The URL exists only in this state: the type used for listed webhooks has no such field, so
  // leaving the screen loses it.
  const [made, setMade] = useState<Webhook & { url: string }>();

  // The name is cleared only after the webhook exists, so a failed attempt keeps it. The caller
  // reloads the list in either case.
  const create = async () => {
    setMade(await api.createWebhook(room.id, name.trim()));
    setName('');
  };
  // The list is reloaded whether or not the deletion worked. A failure still passes through
  // finally and skips the next line, so the URL of a webhook that may still exist stays visible.
  const remove = async ({ id }: Webhook) => {
    await api.deleteWebhook(room.id, id).finally(webhooks.load);
    // Compares with the state at that moment, so deleting another webhook leaves the shown URL
    // alone.
    setMade((shown) => (shown?.id === id ? undefined : shown));
  };
  return (
    <>
      <Head>Nova integração</Head>
      <Group>
        <Row column>
          <FieldLine
            primary
            label="Nome da integração"
            placeholder="Nome (ex.: Deploy)"
            maxLength={WEBHOOK_NAME_MAX}
            value={name}
            onChangeText={setName}
            button="Criar URL"
            ready={!!name.trim() && !creating.busy}
            onUse={() => creating.run(() => create().finally(() => void webhooks.load()), 'Integração criada')}
          />
          {made && (
            <>
              <Note tone="fg">
                URL de <Text style={{ fontWeight: '700' }}>{made.name}</Text>. Copie agora: ela não aparece de novo.
                Quem tiver a URL publica no canal.
              </Note>
              <Code label="URL do webhook" text={made.url} />
              <Note>
                Aceita JSON com "text" (ou "content", como no Discord) e texto puro. Até 4.000 letras, uma mensagem por
                segundo.
              </Note>
            </>
          )}
        </Row>
      </Group>
      <Head>Integrações do canal</Head>
      <Group>
        <AnsweredRows answer={webhooks} empty="Nenhuma integração ainda.">
          {(webhook) => (
            <Row key={webhook.id} title={webhook.name} hint={described(webhook)}>
              <Btn
                small
                label="Apagar"
                name={`Apagar ${webhook.name}`}
                disabled={deleting.busy}
                onPress={() => deleting.run(() => remove(webhook), `${webhook.name} apagada`)}
              />
            </Row>
          )}
        </AnsweredRows>
      </Group>
    </>
  );
}
