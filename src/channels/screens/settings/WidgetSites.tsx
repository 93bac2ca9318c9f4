/*
 * Loads the widget of a channel, edits its configuration and offers the code to paste into a site.
 * `WidgetSites` owns the loaded widget and the saving, and `Settings` keeps a separate form in
 * which the sites are plain text. A save sends the parsed form up, stores the server's reply as
 * the loaded widget and hands its configuration back to refill the form. The code is shown only
 * when the widget has one.
 */
import { useState } from 'react';
import type { Widget } from '../../../api/channels';
import { ignore } from '../../../base/ignore';
import { withChanges } from '../../../base/json';
import { copyText } from '../../../platform/clipboard';
import { Failed } from '../../../ui/Failed';
import { Btn, Code, Field, Segmented } from '../../../ui/form/controls';
import { Group, Head, Hint, Note, Row, Toggle } from '../../../ui/form/rows';
import { Band, Line } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { useAnswer } from '../../../ui/useAnswer';
import { useBriefly } from '../../../ui/useBriefly';
import { Waiting } from '../../../ui/Waiting';
import { origensDoTexto, WIDGET_TEMAS } from '../../widget';
import type { SectionProps } from './parts';

const COPIED_MS = 1800;

/**
 * Only the first word of each label is kept, for the narrow buttons. The cast widens the value to
 * a plain string.
 */
const THEMES = WIDGET_TEMAS.map(({ value, label }) => ({ v: value as string, label: label.split(' ')[0]! }));

/** The settings of the widget that embeds the channel's last messages in other sites. */
export function WidgetSites({ app: { api }, room }: SectionProps) {
  const {
    value: widget,
    error,
    load,
    change,
  } = useAnswer(() => api.widget(room.id), true, 'Não foi possível carregar o widget.');
  // Past this point `widget` is set, which `save` and the rest of the page rely on. An error is
  // shown only while there is no widget to display.
  if (!widget) {
    return (
      <>
        <Band />
        <Group>{error ? <Failed text={error} onRetry={load} /> : <Waiting text="Carregando…" />}</Group>
      </>
    );
  }
  const save = async (config: Widget['config']) => {
    // Read again just before writing, since the configuration may have changed after the page
    // loaded. `withChanges` gets the current one, the one loaded and the edited one; sending the
    // form alone would put back old values in fields nobody touched here.
    const { config: now } = await api.widget(room.id);
    const saved = await api.widgetSalvar(room.id, withChanges(now, widget.config, config));
    // Updates the eligibility hint, the code and `stored` together, so the form stops counting as
    // changed.
    change(() => saved);
    return saved.config;
  };
  return (
    <>
      {!widget.elegivel && (
        <Hint>
          Este canal não pode ter widget agora: {widget.motivo || 'o canal precisa ser aberto.'} A configuração fica
          guardada.
        </Hint>
      )}
      <Settings stored={widget.config} onSave={save} />
      {!!widget.codigo && <Embedding code={widget.codigo} />}
    </>
  );
}

interface SettingsProps {
  stored: Widget['config'];
  /**
   * Resolves with the configuration the server kept, which may differ from the one sent.
   */
  onSave(config: Widget['config']): Promise<Widget['config']>;
}

const formOf = ({ ligado, origens, tema }: Widget['config']) => ({ ligado, sites: origens.join('\n'), tema });

function Settings({ stored, onSave }: SettingsProps) {
  const run = useRun();
  // Takes `stored` only at the first render. After that the form changes by typing and by the
  // refill in `save`.
  const [form, setForm] = useState(formOf(stored));
  const { ligado, tema } = form;
  // Parsed at every render. `origens` is missing when the text cannot be used, and that disables
  // the button.
  const { origens, erro } = origensDoTexto(form.sites);
  // Compares the parsed sites and not the text, so a difference that parsing removes is no change.
  // Order does count in this comparison.
  const isChanged =
    ligado !== stored.ligado || tema !== stored.tema || origens?.join('\n') !== stored.origens.join('\n');
  const save = async () => origens && setForm(formOf(await onSave({ ligado, origens, tema })));
  return (
    <>
      <Head>Widget</Head>
      <Group>
        <Toggle
          title="Widget ligado"
          hint="Mostra as últimas 50 mensagens de texto do canal, só para leitura, nos sites autorizados. Para conversar, a pessoa entra no Vorla."
          on={ligado}
          onChange={() => setForm({ ...form, ligado: !ligado })}
        />
        <Row
          column
          title="Sites autorizados"
          hint="Um por linha, no formato https://dominio (sem caminho nem curinga; http só para localhost). Até 10."
        >
          <Field
            mono
            multiline
            autoCorrect={false}
            label="Sites autorizados"
            placeholder={'https://meusite.com.br\nhttps://blog.meusite.com.br'}
            value={form.sites}
            onChangeText={(sites) => setForm({ ...form, sites })}
          />
          {!!erro && <Note alert>{erro}</Note>}
        </Row>
        <Row column title="Tema">
          <Segmented
            label="Tema do widget"
            options={THEMES}
            value={tema}
            onChange={(v) => setForm({ ...form, tema: v })}
          />
        </Row>
        <Row column>
          <Btn kind="p" label="Salvar" disabled={!origens || !isChanged} onPress={() => run(save, 'Widget salvo')} />
        </Row>
      </Group>
    </>
  );
}

/**
 * The label changes only after the copy has succeeded; a failed one leaves "Copiar código" in
 * place.
 */
function Embedding({ code }: { code: string }) {
  const [copied, setCopied] = useBriefly<true>(COPIED_MS);
  return (
    <>
      <Head>Código para colar no site</Head>
      <Group>
        <Row column>
          <Code label="Código do widget" text={code} />
          <Line>
            <Btn
              small
              label={copied ? 'Copiado' : 'Copiar código'}
              onPress={() => ignore(copyText(code).then(() => setCopied(true)))}
            />
          </Line>
          <Note>Opções no div: data-altura (240 a 1200 px) e data-tema (auto, claro, escuro).</Note>
        </Row>
      </Group>
    </>
  );
}
