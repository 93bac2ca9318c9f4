/*
 * Shows the question held in the shared `asked` cell as a modal dialog, and nothing while the cell
 * is empty. The dialog reports back through the question's own `answer`: a string when confirmed,
 * null when cancelled. Closing is not done here; the dialog goes when the cell changes.
 */
import { useEffect, useState } from 'react';
import { Text, TextInput, View } from 'react-native';
import { type Asked, asked } from './ask';
import { Botao } from './Botao';
import { Layer } from './Layer';
import { styles, useStyles } from './theme';
import { useBack } from './useBack';
import { useCell } from './useCell';

/** Modal host, mounted once at the root: draws the dialogs of `ask`. When it unmounts, it cancels the open one. */
export function AskHost() {
  const question = useCell(asked);
  // Reads the cell at unmount. With the empty dependency list, a captured `question` would be the
  // one of the first render, not the one that is open now.
  useEffect(() => () => asked.get()?.answer(null), []);
  // The key remounts the dialog when title or text changes, so the next question doesn't inherit
  // what was typed into the last.
  return question && <Dialog key={question.title + question.text} {...question} />;
}

function Dialog({ title, text, confirm, danger, cancel = 'Cancelar', input, answer }: Asked) {
  const s = useStyles(makeStyles);
  // Read only on mount. Confirming sends `typed` even without an input, so callers must test for
  // null to recognise a cancel.
  const [typed, setTyped] = useState(input?.value ?? '');
  // Going back counts as cancelling, also when a falsy `cancel` hides that button.
  useBack(() => answer(null));
  return (
    <Layer label={text ? `${title} ${text}` : title}>
      <View style={s.dim}>
        <View style={s.card}>
          <Text role="heading" style={s.title}>
            {title}
          </Text>
          {!!text && <Text style={s.text}>{text}</Text>}
          {input && (
            <TextInput
              autoFocus
              style={s.input}
              value={typed}
              onChangeText={setTyped}
              onSubmitEditing={() => answer(typed)}
              placeholder={input.placeholder}
              aria-label={input.placeholder}
              placeholderTextColor={s.placeholder.color}
              secureTextEntry={input.secret}
            />
          )}
          <View style={s.buttons}>
            {cancel && <Botao label={cancel} onPress={() => answer(null)} />}
            <Botao primary danger={danger} label={confirm} onPress={() => answer(typed)} />
          </View>
        </View>
      </View>
    </Layer>
  );
}

/**
 * `placeholder` is not applied as a style: the input takes that colour as a prop, and the entry
 * only brings it out of the theme.
 */
const makeStyles = styles((t) => ({
  dim: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: '#00000088' },
  card: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 420,
    gap: 12,
    padding: 20,
    borderRadius: t.radius + 4,
    backgroundColor: t.card,
  },
  title: { fontFamily: t.display, fontSize: 20, fontWeight: '700', color: t.fg },
  text: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.45, color: t.mf },
  input: {
    minHeight: t.control + 4,
    paddingHorizontal: 12,
    backgroundColor: t.bg,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    fontFamily: t.font,
    fontSize: t.textSize,
    color: t.fg,
  },
  placeholder: { color: t.mf },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8 },
}));
