/*
 * Draws the first parts of the form for a new channel: its name and topic, then its place and
 * language. Neither part keeps the form's values; they show the form they are given and report
 * edits upwards as partial changes. Whether the name is taken is passed in, while the CEP is
 * looked up here.
 */
import { Text, View } from 'react-native';
import type { ProductApi } from '../../../api/ProductApi';
import { dotted } from '../../../base/strings';
import { normalizeChannel } from '../../../text/nick';
import { Field, Segmented } from '../../../ui/form/controls';
import { Group, Head, Note, Row } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { type ChannelForm, cepDigits, formatCep } from '../../creation';
import { CHANNEL_LANGUAGES } from '../../discovery';
import { useLookup } from '../../services/useLookup';
import { TopicField } from '../TopicField';

/** What each part of the form receives. */
export interface PartProps {
  form: ChannelForm;
  /**
   * Takes just the fields that changed; the owner of the form merges them into the rest.
   */
  onChange(fields: Partial<ChannelForm>): void;
}

/** `taken` is null or undefined until the homeserver has answered. */
export function Basics({ form, onChange, taken }: PartProps & { taken?: boolean | null }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The field keeps the text as typed, and the messages show this normalized form, which is the
  // address the channel would get. When nothing is left of it, the note shows the rule for names
  // instead.
  const name = normalizeChannel(form.name);
  // Compared with false on purpose: null and undefined mean that there is no answer yet, and must
  // not show the name as available.
  const isFree = taken === false;
  const status = taken
    ? `#${name} já existe. Escolha outro nome.`
    : `${isFree ? 'Disponível. ' : ''}Endereço: #${name}`;
  return (
    <>
      <Head>O básico</Head>
      <Group>
        <Row column title="Nome do canal">
          <View style={s.name}>
            <Field
              mono
              autoFocus
              autoCorrect={false}
              label="Nome do canal"
              placeholder="meu-canal"
              value={form.name}
              onChangeText={(typed) => onChange({ name: typed.replace(/^#/, '') })}
              style={[s.input, taken && s.taken]}
            />
            <Text aria-hidden style={s.hash}>
              #
            </Text>
            {isFree && (
              <View style={s.free}>
                <Icon n="check" s={18} c={t.ok} />
              </View>
            )}
          </View>
          <Note live tone={taken ? 'de' : isFree ? 'ok' : 'mf'}>
            {name ? status : 'Letras minúsculas, números e hífen (3 a 40).'}
          </Note>
        </Row>
        <Row column title="Tópico">
          <TopicField value={form.topic} onChange={(topic) => onChange({ topic })} />
        </Row>
      </Group>
    </>
  );
}

/**
 * The empty id stands for no language and comes first. `name` adds the word "Idioma" to each
 * label, since a language alone says little out of its context.
 */
const LANGUAGES = [{ id: '', label: 'Não informar' }, ...CHANNEL_LANGUAGES].map(({ id, label }) => ({
  v: id,
  label,
  name: `Idioma: ${label}`,
}));

export function Place({ form, onChange, api }: PartProps & { api: ProductApi }) {
  const digits = cepDigits(form.cep);
  // Only a full CEP is looked up: seven digits pass an empty string, the eighth starts the
  // request. A failure becomes an ordinary result with `ok: false`, so the note can show it in the
  // error tone. Any failed request gives the same text, whatever its cause.
  const found = useLookup(digits.length === 8 ? digits : '', (cep) =>
    api.cepLookup(cep).then(
      ({ city, state }) => ({ ok: true, text: dotted(city, state) }),
      () => ({ ok: false, text: 'CEP não encontrado.' }),
    ),
  );
  return (
    <>
      <Head>Onde fica (opcional)</Head>
      <Group>
        <Row column title="CEP">
          <Field
            label="CEP do canal"
            placeholder="00000-000"
            inputMode="numeric"
            value={form.cep}
            onChangeText={(typed) => onChange({ cep: formatCep(typed) })}
          />
          <Note live tone={found && (found.ok ? 'ok' : 'de')}>
            {found?.text ?? 'Só a cidade e o estado aparecem; o CEP não é guardado.'}
          </Note>
        </Row>
        <Row column title="Idioma">
          <Segmented
            label="Idioma"
            lines={2}
            options={LANGUAGES}
            value={form.language}
            onChange={(language) => onChange({ language })}
          />
        </Row>
      </Group>
    </>
  );
}

/**
 * The paddings of the input keep the typed text clear of the "#" and the check mark, which lie
 * over it. Both ignore touches, so that a press on them still reaches the field.
 */
const makeStyles = styles((t) => ({
  name: { justifyContent: 'center' },
  input: { paddingLeft: 26, paddingRight: 38 },
  taken: { borderColor: t.de },
  hash: { position: 'absolute', left: 13, pointerEvents: 'none', fontFamily: t.mono, fontSize: 15, color: t.mf },
  free: { position: 'absolute', right: 12, pointerEvents: 'none' },
}));
