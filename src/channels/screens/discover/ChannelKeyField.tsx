/*
 * Draws a channel's password field for the card and the search row; the caller holds the text, and
 * submitting while it is empty does nothing.
 */
import { Field } from '../../../ui/form/controls';

interface Props {
  /** The channel's. */
  name: string;
  value: string;
  onChange(key: string): void;
  onJoin(): void;
}

/** Asks for a channel's password. */
export const ChannelKeyField = ({ name, value, onChange, onJoin }: Props) => (
  <Field
    autoFocus
    secureTextEntry
    autoComplete="new-password"
    label="Senha do canal"
    placeholder={`Senha de #${name}`}
    enterKeyHint="go"
    value={value}
    onChangeText={onChange}
    onSubmitEditing={() => value && onJoin()}
  />
);
