/*
 * Offers a text field with formatting tools above it and attachments below. The text belongs to
 * the parent: typing and tools both end in `onChange`, and the new value comes back as a prop. The
 * selection is tracked here, because a tool needs to know what it applies to, and after an edit
 * the caret has to be put where that edit wants it. That happens in an effect, once the new text
 * is in the field. Attachments are added and shown through the object that the parent passes in.
 */
import { type ComponentRef, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, Text, TextInput, type TextStyle, View } from 'react-native';
import { AT_DESK } from '../../../platform/browser/page';
import { applyFormat, continueTyped, type FormatKind, type TextEdit } from '../../../text/richTextEdit';
import { MONO } from '../../../themes/themeTokens';
import { Icon } from '../../../ui/Icon';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { ANEXOS_FORUM } from '../../forumAttachments';
import type { Anexos } from '../../services/useAnexos';
import { AnexoStrip } from './AnexoStrip';

const CODE: TextStyle = { fontFamily: MONO, fontSize: 12 };

/**
 * The order here is the order of the buttons. `fmt` is what `applyFormat` receives and also the
 * React key, so it has to be unique.
 */
const TOOLS: { fmt: FormatKind; label: string; glyph: string; style?: TextStyle }[] = [
  { fmt: 'bold', label: 'Negrito', glyph: 'B', style: { fontWeight: '800' } },
  { fmt: 'italic', label: 'Itálico', glyph: 'I', style: { fontStyle: 'italic', fontWeight: '600' } },
  { fmt: 'strike', label: 'Riscado', glyph: 'S', style: { textDecorationLine: 'line-through', fontWeight: '600' } },
  { fmt: 'code', label: 'Código', glyph: '</>', style: CODE },
  { fmt: 'codeblock', label: 'Bloco de código', glyph: '{ }', style: CODE },
  { fmt: 'h', label: 'Título', glyph: 'H', style: { fontWeight: '800' } },
  { fmt: 'quote', label: 'Citação', glyph: '❝' },
  { fmt: 'ul', label: 'Lista', glyph: '•≡' },
  { fmt: 'ol', label: 'Lista numerada', glyph: '1.' },
  { fmt: 'link', label: 'Link', glyph: '🔗' },
];

interface Props {
  value: string;
  onChange(text: string): void;
  /**
   * Reaches the input through `field`, together with `autoFocus`. That is spread before the other
   * props, so the editor's own ref, value and handlers win.
   */
  placeholder: string;
  /**
   * Belongs to the parent's draft, so the parent can wait for the same uploads when it sends.
   */
  anexos: Anexos;
  /**
   * The field may grow to 140 more than this before it scrolls: 120 gives a range from 120 to 260.
   */
  minHeight?: number;
  autoFocus?: boolean;
  /** Ctrl and Enter. */
  onSubmitKey?(): void;
  /**
   * The line height follows at 1.45 times the size, so the default of 15 gives 21.75.
   */
  fontSize?: number;
}

/** How a text field's selection is set and read: by the first method on a phone, by the others in a browser. */
type Selectable = Partial<
  Record<'setSelection' | 'setSelectionRange', (start: number, end: number) => void> &
    Record<'selectionStart' | 'selectionEnd', number>
>;

/** A field for rich text under its tools, with what is attached to it. */
export function RichEditor({ value, onChange, anexos, minHeight = 96, fontSize = 15, onSubmitKey, ...field }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  // A ref, since moving the caret needs no new render. It starts behind the existing text, where
  // writing on makes sense before any selection was reported.
  const selection = useRef({ start: value.length, end: value.length });
  // The last edit made by a tool or by a continued line. Plain typing doesn't set it, so the
  // effect below leaves the caret alone then.
  const [made, setMade] = useState<TextEdit>();
  // Runs after the new value was committed and before the browser paints. Set any earlier, the
  // offsets would refer to the old, possibly shorter text, and set any later, the caret could be
  // seen jumping.
  useLayoutEffect(() => {
    if (!made) return;
    const node = input.current as Selectable;
    // `call` keeps the field as `this`, which taking the method out of it would lose. If the field
    // has neither method, nothing happens.
    (node.setSelection ?? node.setSelectionRange)?.call(node, made.start, made.end);
    // Recorded at once, so that a second tool works from the new selection even if no event has
    // reported it.
    selection.current = made;
  }, [made]);

  // The text and its selection go together: an `onChange` without `setMade` would leave the caret
  // wherever the platform puts it after the value changes.
  const apply = (edit: TextEdit) => {
    onChange(edit.text);
    setMade(edit);
  };
  const format = (kind: FormatKind) => {
    // Before it is asked for its selection: the first focus moves the caret behind a draft.
    input.current?.focus();
    // Browsers fire no event for a selection by touch or from a menu, so the field is asked for it.
    const { selectionStart, selectionEnd } = input.current as Selectable;
    // The last reported selection serves where the field can't be asked, as on a phone.
    const { start, end } = selection.current;
    // With `??` a `selectionStart` of 0 counts as the real start of the text. With `||` it would
    // be replaced by the remembered position.
    apply(applyFormat(value, selectionStart ?? start, selectionEnd ?? end, kind));
  };
  // `value` is still the text before this keystroke, so `continueTyped` can compare the two around
  // the last known caret. If it returns an edit, that replaces what was typed and also moves the
  // caret. Otherwise the typed text goes on unchanged.
  const type = (text: string) => {
    const item = continueTyped(value, text, selection.current.end);
    if (item) apply(item);
    else onChange(text);
  };

  return (
    <View style={s.editor}>
      <View style={s.box}>
        <ScrollView
          horizontal={!AT_DESK}
          role="toolbar"
          aria-label="Formatar e anexar"
          keyboardShouldPersistTaps="always"
          style={s.bar}
          contentContainerStyle={s.tools}
        >
          {TOOLS.map(({ fmt, label, glyph, style }) => (
            <Pressable key={fmt} role="button" aria-label={label} onPress={() => format(fmt)} style={s.tool}>
              <Text style={[s.glyph, style]}>{glyph}</Text>
            </Pressable>
          ))}
          <View style={s.divider} />
          {ANEXOS_FORUM.map(({ kind, label, icon }) => (
            <Pressable
              key={kind}
              role="button"
              aria-label={`Anexar ${label.toLowerCase()}`}
              onPress={() => anexos.add(kind)}
              style={s.tool}
            >
              <Icon n={icon} s={16} c={t.prt} />
              <Text style={s.kind}>{label}</Text>
            </Pressable>
          ))}
        </ScrollView>
        <TextInput
          {...field}
          ref={input}
          multiline
          aria-label="Texto"
          value={value}
          onChangeText={type}
          onSelectionChange={({ nativeEvent }) => {
            // Covers typing and the moves that the platform does report, and it is the only source
            // on a phone.
            selection.current = nativeEvent.selection;
          }}
          onKeyPress={(event) => {
            // React Native's type promises just `key`. The other two exist in a browser and are
            // undefined elsewhere, so the check below then returns early.
            const { key, ctrlKey, shiftKey } = event.nativeEvent as Partial<KeyboardEvent>;
            // Enter alone, or with Shift, keeps its usual effect, and so does the whole
            // combination when no `onSubmitKey` is given.
            if (!onSubmitKey || key !== 'Enter' || !ctrlKey || shiftKey) return;
            // Keeps the browser from also acting on the key in a text that is being submitted.
            event.preventDefault();
            onSubmitKey();
          }}
          placeholderTextColor={t.mf}
          style={[s.input, { minHeight, maxHeight: minHeight + 140, fontSize, lineHeight: fontSize * 1.45 }]}
        />
      </View>
      <AnexoStrip anexos={anexos} />
      <Outcome error={anexos.erro} />
    </View>
  );
}

/**
 * `flexGrow: 0` on `bar` is needed because a `ScrollView` grows by default, and the toolbar would
 * take up spare height.
 */
const makeStyles = styles((t) => ({
  editor: { gap: 8 },
  box: { borderWidth: 1, borderColor: t.bd, borderRadius: t.radiusSm, backgroundColor: t.bg },
  bar: { flexGrow: 0, borderBottomWidth: 1, borderBottomColor: t.bd },
  // A mouse can't swipe: at a desk the tools go on in a second row.
  tools: { flexDirection: 'row', flexWrap: AT_DESK ? 'wrap' : 'nowrap', alignItems: 'center', padding: 3 },
  tool: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minWidth: 32,
    minHeight: 38,
    paddingHorizontal: 5,
    borderRadius: 8,
  },
  glyph: { fontFamily: t.font, fontSize: 15, color: t.fg },
  kind: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.prt },
  divider: { width: 1, height: 20, marginHorizontal: 4, backgroundColor: t.bd },
  input: { padding: 10, borderRadius: t.radiusSm, fontFamily: t.font, textAlignVertical: 'top', color: t.fg },
}));
