/*
 * Draws the parts of the new channel's form that are choices: its kind, who may enter, what it
 * contains and its modes. All state stays in the form passed in, and each press sends a partial
 * change back through `onChange`. Some choices bear on others: a kind can change further fields,
 * entry by invitation locks the listing, and forbidding calls locks two call modes. Those locks
 * are worked out while rendering, so the parts need no effects to stay in step.
 */
import { Fragment } from 'react';
import { Pressable, Text, View } from 'react-native';
import { Field, Segmented } from '../../../ui/form/controls';
import { Group, Head, Hint, Note, Row, Toggle } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Tick } from '../../../ui/Tick';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import {
  applyChannelKind,
  CHANNEL_AGES,
  CHANNEL_KINDS,
  type CreationContents,
  creationListed,
  toggleCreationFlag,
} from '../../creation';
import type { PartProps } from './Basics';

/**
 * Keyed by the ids of CHANNEL_KINDS. A new kind needs an entry here too: the lookup asserts that
 * there is one, so the compiler will not report a missing icon.
 */
const KIND_ICONS: Record<string, IconName> = { texto: 'hash', voz: 'waves', anuncios: 'bell', forum: 'forum' };

/**
 * A kind is more than a label: what `applyChannelKind` makes of the id and the current flags is
 * spread into the same change, so the kind and its consequences reach the form in one update.
 */
export function Kinds({ form, onChange }: PartProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <Head>Tipo</Head>
      <View role="radiogroup" aria-label="Tipo" style={s.kinds}>
        {CHANNEL_KINDS.map(({ id, label, text }) => (
          <Pressable
            key={id}
            role="radio"
            aria-label={`${label}: ${text}`}
            aria-checked={id === form.kind}
            onPress={() => onChange({ kind: id, ...applyChannelKind(id, form.flags) })}
            style={[s.kind, id === form.kind && s.chosen]}
          >
            <Icon n={KIND_ICONS[id]!} s={22} c={id === form.kind ? t.prt : t.mf} />
            <Text style={s.label}>{label}</Text>
            <Note>{text}</Note>
          </Pressable>
        ))}
      </View>
    </>
  );
}

/**
 * `as const` keeps each `entry` and `icon` a literal, which lets them be passed on without a cast.
 * `mode` is only shown beside the label; the form stores `entry`.
 */
const ENTRIES = [
  { entry: 'open', label: 'Aberto', mode: '', text: 'Qualquer pessoa que achar o canal', icon: 'compass' },
  { entry: 'key', label: 'Com senha', mode: '+k', text: 'Pede a senha na primeira entrada', icon: 'lock' },
  { entry: 'invite', label: 'Só com convite', mode: '+i', text: 'Só entra quem for convidado', icon: 'userPlus' },
] as const;

/**
 * Pressing a way in changes `entry` alone. A typed password therefore stays in the form when
 * another way is chosen, and is there again when the user comes back to "Com senha". The same goes
 * for `listed`.
 */
export function Entry({ form, onChange }: PartProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Entry by invitation disables the listing toggle and changes its hint. What the toggle shows
  // comes from `creationListed`, which weighs the stored wish against the way in, so the wish
  // itself need not be overwritten.
  const byInvite = form.entry === 'invite';
  return (
    <>
      <Head>Quem entra</Head>
      <Group>
        <View role="radiogroup" aria-label="Quem entra">
          {ENTRIES.map(({ entry, label, mode, text, icon }) => (
            <Fragment key={entry}>
              <Pressable role="radio" aria-checked={entry === form.entry} onPress={() => onChange({ entry })}>
                <Row>
                  <Icon n={icon} s={20} c={t.fg} />
                  <View style={s.grows}>
                    <Text style={s.label}>
                      {label} <Text style={s.mode}>{mode}</Text>
                    </Text>
                    <Note>{text}</Note>
                  </View>
                  <Tick round on={entry === form.entry} />
                </Row>
              </Pressable>
              {entry === 'key' && form.entry === 'key' && (
                <Row column>
                  <Field
                    secureTextEntry
                    autoCorrect={false}
                    autoComplete="new-password"
                    label="Senha do canal"
                    placeholder="Senha para entrar"
                    value={form.key}
                    onChangeText={(key) => onChange({ key })}
                  />
                </Row>
              )}
            </Fragment>
          ))}
        </View>
        <Row column title="Idade mínima">
          <Segmented
            label="Idade mínima"
            lines={2}
            options={CHANNEL_AGES}
            value={form.minAge}
            onChange={(minAge) => onChange({ minAge })}
          />
          <Note>
            {form.minAge > 13 && `O canal mostra o selo ${form.minAge}+ para todo mundo. `}
            Conferido no servidor pela faixa verificada de cada conta. Senha e convite não liberam quem está abaixo da
            idade.
          </Note>
        </Row>
        <Toggle
          title="Aparecer em /list e Descobrir"
          hint={
            byInvite
              ? 'Canal só com convite não aparece na lista.'
              : 'Desligado é um canal secreto: só entra quem souber o nome.'
          }
          on={creationListed(form.listed, form.entry)}
          disabled={byInvite}
          onChange={() => onChange({ listed: !form.listed })}
        />
        <Row title="Limite de pessoas" hint="Vazio é sem limite.">
          <Field
            label="Limite de pessoas"
            placeholder="sem limite"
            inputMode="numeric"
            value={form.limit}
            onChangeText={(typed) => onChange({ limit: typed.replace(/\D/g, '') })}
            style={s.limit}
          />
        </Row>
      </Group>
    </>
  );
}

/**
 * The chat is drawn as a toggle that is on and cannot be pressed, because it is not part of
 * `contents`. Turning the forum off hides its categories but leaves their text in the form.
 */
export function Contents({ form: { contents, categories }, onChange }: PartProps) {
  // Makes the props that tie a toggle to one part of the contents, for spreading into it.
  const flips = (part: keyof CreationContents) => ({
    on: contents[part],
    // The whole `contents` object is sent, because the form merges only its top level. With events
    // on and the rest off, pressing the forum sends events true, forum true and voice false;
    // sending the forum alone would lose the other two.
    onChange: () => onChange({ contents: { ...contents, [part]: !contents[part] } }),
  });
  return (
    <>
      <Head>O que tem dentro</Head>
      <Group>
        <Toggle title="Conversa" hint="O chat do canal, sempre." on disabled onChange={() => {}} />
        <Toggle title="Eventos" hint="Aparecem primeiro, embaixo do canal." {...flips('events')} />
        <Toggle title="Fórum" hint="Tópicos organizados que não se perdem no chat." {...flips('forum')} />
        {contents.forum && (
          <Row column>
            <Field
              label="Categorias do fórum"
              placeholder="Categorias do fórum (opcional): Dúvidas, Projetos"
              value={categories}
              onChangeText={(typed) => onChange({ categories: typed })}
            />
          </Row>
        )}
        <Toggle
          title="Sessões de voz"
          hint="Qualquer membro abre na hora; somem quando esvaziam."
          {...flips('voice')}
        />
      </Group>
      <Hint>Eventos, fórum e sessões de voz ligam quando o canal for registrado.</Hint>
    </>
  );
}

/**
 * The keys are the headings on screen and their order is the order of the groups. Each row holds
 * the mode's letter, its title and its hint. `as const` keeps the letters literal, so that they
 * can index the flags.
 */
const MODES = {
  Conversa: [
    ['t', 'Tópico protegido', 'Só operador ou acima muda o tópico.'],
    ['m', 'Moderado', 'Só quem tem voz ou cargo fala.'],
    ['c', 'Sem cores', 'Recusa mensagens com cores.'],
    ['M', 'Sem mensagens de voz', 'Ninguém manda áudio (operadores podem).'],
  ],
  Chamadas: [
    ['N', 'Não permitir chamadas', 'Ninguém faz chamada de áudio ou de vídeo, nem abre sessão de voz.'],
    ['C', 'Câmera obrigatória', 'Na chamada, só entra com a câmera ligada.'],
    ['V', 'Sem vídeo', 'Chamadas só de áudio.'],
  ],
} as const;

/**
 * Flags go through `toggleCreationFlag` rather than being flipped here, so that function decides
 * what one press does to the whole set.
 */
export function Modes({ form: { flags }, onChange }: PartProps) {
  return Object.entries(MODES).map(([head, rows]) => (
    <Fragment key={head}>
      <Head>{head}</Head>
      <Group>
        {rows.map(([letter, title, hint]) => {
          // Without calls, the two modes about cameras and video mean nothing. With N and V both
          // set, the row for V shows as off and is disabled, yet drawing it so leaves its flag
          // alone: once N is cleared, the row shows whatever V holds in the form.
          const isMoot = flags.N && (letter === 'C' || letter === 'V');
          return (
            <Toggle
              key={letter}
              title={title}
              hint={isMoot ? 'Sem efeito: o canal não permite chamadas.' : hint}
              on={flags[letter] && !isMoot}
              disabled={isMoot}
              onChange={() => onChange({ flags: toggleCreationFlag(flags, letter) })}
            />
          );
        })}
      </Group>
    </Fragment>
  ));
}

/**
 * A basis of 40% puts two kinds on a line, since a third would need 120% of the width. `flexGrow`
 * then stretches the two to fill the line.
 */
const makeStyles = styles((t) => ({
  kinds: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 16 },
  kind: {
    flexGrow: 1,
    flexBasis: '40%',
    gap: 4,
    padding: 12,
    borderWidth: 2,
    borderColor: t.bd,
    borderRadius: t.radius,
    backgroundColor: t.card,
  },
  chosen: { borderColor: t.pr },
  label: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  mode: { fontFamily: t.mono, fontSize: 13, color: t.mf },
  grows: { flex: 1, gap: 2 },
  limit: { width: 112 },
}));
