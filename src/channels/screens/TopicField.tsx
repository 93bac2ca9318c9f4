import { Fmt } from '../../ui/Fmt';
import { Field } from '../../ui/settings/controls';
import { Note } from '../../ui/settings/rows';

interface Props {
  value: string;
  onChange(topic: string): void;
  /** What the preview shows of no topic; without it there is none then. */
  empty?: string;
}

/** A channel's topic as it is typed, and as it will look. */
export function TopicField({ value, onChange, empty }: Props) {
  return (
    <>
      <Field
        label="Tópico"
        placeholder="Sobre o que a turma conversa"
        autoCapitalize="sentences"
        maxLength={300}
        value={value}
        onChangeText={onChange}
      />
      {!!(value || empty) && <Note lines={2}>Como fica: {value ? <Fmt text={value} /> : empty}</Note>}
    </>
  );
}
