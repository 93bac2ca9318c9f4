import type { ComponentProps } from 'react';
import { Platform } from 'react-native';
import { isSendKey } from '../platform/browser/page';
import { Field } from './form/controls';
import { styles, useStyles } from './theme';

interface Props extends Pick<ComponentProps<typeof Field>, 'ref' | 'label' | 'placeholder' | 'value' | 'onChangeText'> {
  onSend(): void;
}

/**
 * Where an answer is written, beside its button. It is one line high and grows with the text, since a field of a single
 * line would join the lines of a pasted list.
 */
export function ReplyInput({ onSend, ...field }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Field
      {...field}
      multiline
      // For a browser the least height, for Android the largest.
      rows={Platform.OS === 'web' ? 1 : undefined}
      autoCapitalize="sentences"
      enterKeyHint="send"
      // On a phone the keyboard closes. At a desk the field keeps the focus.
      blurOnSubmit
      onSubmitEditing={onSend}
      onKeyPress={(event) => {
        if (!isSendKey(event.nativeEvent)) return;
        event.preventDefault();
        onSend();
      }}
      style={s.field}
    />
  );
}

const makeStyles = styles((t) => ({
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: t.control + 2,
    maxHeight: 120,
    paddingHorizontal: 14,
    paddingVertical: (t.control - 20) / 2,
    borderRadius: Math.min((t.control + 2) / 2, t.radius + 7),
    lineHeight: 20,
  },
}));
