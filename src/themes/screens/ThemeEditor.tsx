/*
 * Edits a theme that the parent owns. Each control builds a new draft and sends it up through
 * onDraft; it comes back as a prop and refreshes the preview, the contrast check and the fields
 * together. Local state covers only what is open or shown: the preview, the colour panel and the
 * share sheet. Saving is left to onSave, and leaving by the top bar or the system's back goes
 * through one shared handler.
 */
import { useMemo, useState } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { closing } from '../../ui/ask';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Field, Segmented } from '../../ui/form/controls';
import { Icon } from '../../ui/Icon';
import { Label } from '../../ui/Label';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Stepper } from '../../ui/Stepper';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useBack } from '../../ui/useBack';
import { contrastIssues, readableOn } from '../contrast';
import type { ThemeDraft } from '../themeDraft';
import {
  RADIUS_MAX,
  TEXT_SIZE_MAX,
  TEXT_SIZE_MIN,
  THEME_CHATBG_LABEL,
  THEME_COLOR_GROUPS,
  THEME_COLOR_LABEL,
  THEME_CONTROLS_LABEL,
  THEME_DENSITY_LABEL,
  THEME_ICONS_LABEL,
  type ThemeColor,
  type ThemeSpec,
} from '../themeOptions';
import { cleanThemeName, THEME_NAME_MAX } from '../themeSpec';
import { MONO } from '../themeTokens';
import { ColorPanel } from './ColorPanel';
import { ContrastBox } from './ContrastBox';
import { FontChips } from './FontChips';
import { SharePanel } from './SharePanel';
import { ThemePreview } from './ThemePreview';

/**
 * Turns a record of labels into options in the order of its keys: { light: 'Claro', dark: 'Escuro'
 * } gives light first, then dark. The cast is needed because Object.keys returns plain strings.
 */
const optionsOf = <K extends string>(labels: Record<K, string>): { v: K; label: string }[] =>
  (Object.keys(labels) as K[]).map((v) => ({ v, label: labels[v] }));

const SCHEMES = optionsOf({ light: 'Claro', dark: 'Escuro' });
const CONTROLS = optionsOf(THEME_CONTROLS_LABEL);
const DENSITIES = optionsOf(THEME_DENSITY_LABEL);
/**
 * Sets the label of reta for this control only; the spread makes a copy, so the shared record
 * stays as it is.
 */
const ICONS = optionsOf({ ...THEME_ICONS_LABEL, reta: 'Reta' });
const PATTERNS = optionsOf(THEME_CHATBG_LABEL);

interface Props {
  draft: ThemeDraft;
  /**
   * Decides whether leaving by the top bar or the back gesture asks first.
   */
  isChanged: boolean;
  /**
   * Gets a new draft object for each edit; the old one is not mutated, so the parent can tell
   * drafts apart by identity.
   */
  onDraft(draft: ThemeDraft): void;
  onBack(): void;
  onSave(): void;
  busy: boolean;
  error: string;
}

/** Changes a draft of a theme, which it shows as it will look. */
export function ThemeEditor({ draft, isChanged, onDraft, onBack, onSave, busy, error }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // A draft without an id is a new theme, which changes the title and, if it has no name either,
  // puts the focus in the name field.
  const { id, name, tokens } = draft;
  const [previewed, setPreviewed] = useState(true);
  // The key of the colour whose panel is open. The panel is mounted only while this is set, so its
  // text starts from the current colour each time.
  const [coloring, setColoring] = useState<ThemeColor>();
  const [sharing, setSharing] = useState(false);
  // Typing a name keeps the same tokens object, so the pairs are checked again only after a change
  // to the theme itself.
  const issues = useMemo(() => contrastIssues(tokens), [tokens]);
  // Tests the cleaned name, so input that cleaning reduces to nothing blocks saving just like an
  // empty field.
  const nameless = !cleanThemeName(name);
  // The question is false while nothing has changed. The "Descartar" button at the bottom calls
  // onBack directly instead, as it already says what it does.
  const leave = closing(isChanged && 'Descartar este tema?', onBack);
  useBack(leave);

  // The merge is shallow, so a change to colors must carry the whole colour record. It also starts
  // from the draft of this render: two calls in one handler would both build on the same draft,
  // and the second would undo the first. Several fields therefore belong in one call.
  const set = (change: Partial<ThemeSpec>) => onDraft({ ...draft, tokens: { ...tokens, ...change } });
  // Copies the other colours along, because set would otherwise replace the whole record with a
  // single key.
  const setColor = (key: ThemeColor, color: string) => set({ colors: { ...tokens.colors, [key]: color } });

  // A contrast fix changes only the foreground, to a colour readable on the pair's background, and
  // the new tokens then lead to a fresh check. Since a foreground may belong to several pairs, one
  // fix can alter other rows as well. The colour panel and the share sheet sit outside the
  // scrolling form, so they do not scroll with it.
  return (
    <>
      <TopBar
        title={id ? 'Editar tema' : 'Novo tema'}
        onBack={leave}
        right={
          <Pressable
            role="switch"
            aria-label="Mostrar prévia"
            aria-checked={previewed}
            onPress={() => setPreviewed(!previewed)}
            style={s.eye}
          >
            <Icon n="eye" c={previewed ? t.prt : t.mf} />
          </Pressable>
        }
      />
      {previewed && (
        <View style={s.preview}>
          <ThemePreview tokens={tokens} />
        </View>
      )}
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={s.form}>
        <Labelled label="Nome do tema">
          <Field
            label="Nome do tema"
            placeholder="Nome do tema"
            autoFocus={!id && !name}
            autoCapitalize="sentences"
            maxLength={THEME_NAME_MAX}
            value={name}
            onChangeText={(typed) => onDraft({ ...draft, name: typed })}
          />
        </Labelled>
        <ContrastBox
          issues={issues}
          colors={tokens.colors}
          onFix={(fg, bg) => setColor(fg, readableOn(tokens.colors[bg]))}
        />
        {THEME_COLOR_GROUPS.map(({ label, keys }) => (
          <Labelled key={label} label={label}>
            <Framed>
              {keys.map((key) => (
                <Pressable
                  key={key}
                  role="button"
                  aria-label={`${THEME_COLOR_LABEL[key]}: ${tokens.colors[key]}. Trocar cor`}
                  onPress={() => setColoring(key)}
                  style={({ pressed }) => [s.color, pressed && s.pressed]}
                >
                  <View style={[s.swatch, { backgroundColor: tokens.colors[key] }]} />
                  <Text style={s.colorName}>{THEME_COLOR_LABEL[key]}</Text>
                  <Text style={s.code}>{tokens.colors[key]}</Text>
                  <Icon n="chevR" s={18} c={t.mf} />
                </Pressable>
              ))}
            </Framed>
          </Labelled>
        ))}
        <Choice
          label="Claro ou escuro"
          value={tokens.scheme}
          options={SCHEMES}
          onChange={(scheme) => set({ scheme })}
        />
        <Labelled label="Fonte">
          <FontChips value={tokens.font} onChange={(font) => set({ font })} />
        </Labelled>
        <View style={s.step}>
          <Label>Tamanho do texto</Label>
          <Bounded
            label="tamanho do texto"
            value={tokens.textSize}
            min={TEXT_SIZE_MIN}
            max={TEXT_SIZE_MAX}
            onChange={(textSize) => set({ textSize })}
          />
        </View>
        <View style={s.step}>
          <Label>Cantos</Label>
          <Bounded
            label="cantos"
            value={tokens.radius}
            min={0}
            max={RADIUS_MAX}
            step={2}
            onChange={(radius) => set({ radius })}
          />
        </View>
        <Choice
          label="Botões"
          name="Tamanho dos botões"
          value={tokens.controls}
          options={CONTROLS}
          onChange={(controls) => set({ controls })}
        />
        <Choice label="Densidade" value={tokens.density} options={DENSITIES} onChange={(density) => set({ density })} />
        <Choice
          label="Ícones"
          name="Estilo dos ícones"
          value={tokens.icons}
          options={ICONS}
          onChange={(icons) => set({ icons })}
        />
        <Choice
          label="Fundo da conversa"
          value={tokens.chatBg}
          options={PATTERNS}
          onChange={(chatBg) => set({ chatBg })}
        />
        <Outcome error={error} />
        <View style={s.end}>
          <Botao primary icon="check" label="Salvar tema" busy={busy} disabled={nameless} onPress={onSave} />
          {nameless && <Text style={s.text}>Dê um nome ao tema para salvar.</Text>}
          <View style={s.buttons}>
            <Botao flex label="Descartar" onPress={onBack} />
            <Botao flex icon="forward" label="Compartilhar" onPress={() => setSharing(true)} />
          </View>
          <Text style={s.text}>Vale em todos os seus aparelhos.</Text>
        </View>
      </ScrollView>
      {coloring && (
        <ColorPanel
          label={THEME_COLOR_LABEL[coloring]}
          value={tokens.colors[coloring]}
          onChange={(color) => setColor(coloring, color)}
          onClose={() => setColoring(undefined)}
        />
      )}
      {sharing && <SharePanel name={name} tokens={tokens} onClose={() => setSharing(false)} />}
    </>
  );
}

interface ChoiceProps<K> {
  label: string;
  /** What a screen reader calls it, where the label is too short. */
  name?: string;
  /**
   * K is inferred from value and options together, so onChange receives the exact option type and
   * not just a string.
   */
  value: K;
  options: readonly { v: K; label: string }[];
  onChange(value: K): void;
}

/**
 * Uses the visible label for screen readers too, unless a longer name is given; the remaining
 * props go to the Segmented unchanged.
 */
function Choice<K>({ label, name = label, ...choice }: ChoiceProps<K>) {
  return (
    <Labelled label={label}>
      <Segmented label={name} {...choice} />
    </Labelled>
  );
}

interface BoundedProps {
  label: string;
  value: number;
  min: number;
  max: number;
  /**
   * How much one press changes the value; 1 when left out.
   */
  step?: number;
  onChange(value: number): void;
}

/**
 * Keeps the result in range even when a step does not land on the limit: with min 0 and step 2, a
 * value of 1 stepped down gives -1, which becomes 0. The end checks use <= and >= rather than
 * equality, so a value already outside the range also counts as being at its end.
 */
const Bounded = ({ min, max, step = 1, onChange, ...shown }: BoundedProps) => (
  <Stepper
    {...shown}
    atLeast={shown.value <= min}
    atMost={shown.value >= max}
    onStep={(sign) => onChange(Math.max(min, Math.min(max, shown.value + sign * step)))}
  />
);

/**
 * The gap of the form grows with the theme in use, so a space of 0.8 gives 16. These styles follow
 * the app's current theme, not the draft, so the form stays readable whatever colours are being
 * tried. The swatch is a circle because its radius of 13 is half its width of 26.
 */
const makeStyles = styles((t) => ({
  eye: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44, borderRadius: t.radiusSm },
  preview: { padding: 12, borderBottomWidth: 1, borderBottomColor: t.bd },
  form: { gap: Math.round(20 * t.space), paddingHorizontal: 16, paddingTop: 18, paddingBottom: 40 },
  color: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 14,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
  },
  pressed: { backgroundColor: t.sec },
  swatch: { width: 26, height: 26, borderWidth: 1, borderColor: t.bd, borderRadius: 13 },
  colorName: { flex: 1, fontFamily: t.font, fontSize: 15, color: t.fg },
  code: { fontFamily: MONO, fontSize: 12.5, color: t.mf },
  step: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  end: { gap: 10 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  text: { fontFamily: t.font, fontSize: 13, textAlign: 'center', color: t.mf },
}));
