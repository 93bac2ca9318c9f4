/*
 * Shows the form for a new alias, with a live preview. It holds no draft of its own: each edit
 * calls `onDraft` with a whole new draft, and the parent passes it back in. The styled text is
 * derived from the draft on each render, and that same string is previewed and saved. The parent
 * decides what happens after a save or on the way back.
 */
import { Pressable, Text, View } from 'react-native';
import type { ChatSession } from '../../session/ChatSession';
import { cardStyle } from '../../ui/card';
import { Fmt } from '../../ui/Fmt';
import { Field } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Pill } from '../../ui/Pill';
import { Prompt } from '../../ui/Prompt';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { type AliasStyle, styleAliasText, suggestAliasName } from '../aliases';
import { IRC_COLORS, ircColorName } from '../ircColors';
import { aliasKey, aliasNameError } from '../nick';

export interface AliasDraft {
  text: string;
  name: string;
  style: AliasStyle;
}

/**
 * The first of each pair is a key of `AliasStyle`; `as const` keeps these as literal types, so
 * that `style[mark]` type-checks.
 */
const MARKS = [
  ['bold', 'Negrito'],
  ['italic', 'Itálico'],
  ['underline', 'Sublinhado'],
] as const;

/**
 * Indexes into `IRC_COLORS`, in the order in which they are shown. They also serve as React keys,
 * so none may repeat.
 */
const SWATCHES = [4, 7, 8, 9, 11, 12, 6, 13, 14, 1];

interface Props {
  session: ChatSession;
  draft: AliasDraft;
  onDraft(draft: AliasDraft): void;
  onBack(): void;
  onSaved(): void;
}

/** Makes an alias: its text, how it looks, and the command, which follows the text until somebody edits it. */
export function NewAlias({ session, draft, onDraft, onBack, onSaved }: Props) {
  const s = useStyles(makeStyles);
  const { busy, error, run } = useAction();
  const { text, name, style } = draft;
  const styled = styleAliasText(text, style);
  // With an empty name this is the empty string, so a fresh form shows no complaint; the button is
  // then disabled by its own check for a name.
  const refusal = name && aliasNameError(name);

  // The name follows while it is empty or still equals the suggestion for the old text, so the
  // comparison must use `text`, not `next`. A name edited to something else stays as it is, and
  // clearing the command makes it follow the text again.
  const write = (next: string) => {
    const follows = !name || name === suggestAliasName(text);
    onDraft({ ...draft, text: next, name: follows ? suggestAliasName(next) : name });
  };
  // Keys that the change doesn't name keep their values. "Sem cor" passes `fg` as undefined
  // explicitly, because leaving it out would keep the old colour.
  const restyle = (change: AliasStyle) => onDraft({ ...draft, style: { ...style, ...change } });
  // Leaves the form only if `run` gives a truthy result; otherwise the draft stays for another
  // try. What is stored is the styled text, not the raw one.
  const salvar = async () => {
    if (await run(() => session.saveAlias(name, { text: styled }), 'Não deu para salvar.')) onSaved();
  };

  return (
    <Prompt
      no="Voltar"
      yes={busy ? 'Salvando…' : 'Salvar alias'}
      disabled={busy || !name || !!refusal || !styled}
      onYes={salvar}
      onNo={onBack}
    >
      <Labelled label="Texto">
        <Field
          label="Texto do alias"
          placeholder="HUAHUAHUA"
          value={text}
          onChangeText={write}
          autoCapitalize="sentences"
          autoFocus
        />
      </Labelled>
      <Labelled label="Estilo">
        <View style={s.choices}>
          {MARKS.map(([mark, label]) => (
            <Pill key={mark} label={label} on={!!style[mark]} onPress={() => restyle({ [mark]: !style[mark] })} />
          ))}
        </View>
        <View role="radiogroup" aria-label="Cor" style={s.choices}>
          <Pill
            label="Sem cor"
            on={style.fg === undefined && !style.rainbow}
            onPress={() => restyle({ fg: undefined, rainbow: false })}
          />
          {SWATCHES.map((color) => {
            // The rainbow toggle leaves `fg` alone, so a colour picked earlier can still be set
            // while the rainbow is on. Checking both keeps one choice marked, and turning the
            // rainbow off brings that colour back.
            const on = color === style.fg && !style.rainbow;
            return (
              <Pressable
                key={color}
                role="radio"
                aria-label={ircColorName(color)}
                aria-checked={on}
                hitSlop={6}
                onPress={() => restyle({ fg: color, rainbow: false })}
                style={[s.swatch, { backgroundColor: IRC_COLORS[color] }, on && s.chosen]}
              />
            );
          })}
          <Pill label="Arco-íris" on={!!style.rainbow} onPress={() => restyle({ rainbow: !style.rainbow })} />
        </View>
      </Labelled>
      <Labelled label="Prévia">
        <View style={s.preview}>
          <Text style={s.message}>
            <Text style={s.nick}>{session.myName()}</Text>{' '}
            {styled ? <Fmt text={styled} /> : <Text style={s.empty}>a mensagem aparece aqui</Text>}
          </Text>
        </View>
      </Labelled>
      <Labelled label="Comando">
        <Field
          label="Comando do alias"
          placeholder="/hua"
          mono
          value={name && `/${name}`}
          onChangeText={(typed) => onDraft({ ...draft, name: aliasKey(typed) })}
          autoCorrect={false}
        />
      </Labelled>
      <Outcome error={refusal || error} />
    </Prompt>
  );
}

const makeStyles = styles((t) => ({
  choices: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  swatch: { width: 28, height: 28, borderRadius: 14, borderWidth: 1, borderColor: t.bd },
  chosen: { borderWidth: 3, borderColor: t.pr },
  preview: { padding: 14, ...cardStyle(t) },
  message: { fontFamily: t.font, fontSize: t.textSize + 1, lineHeight: 22, color: t.fg },
  nick: { fontWeight: '700' },
  empty: { color: t.mf },
}));
