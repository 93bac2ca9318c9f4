import { Fmt } from '../../ui/Fmt';
import { Field } from '../../ui/form/controls';
import { Note } from '../../ui/form/rows';
import { topicExcess } from '../creation';

interface Props {
  value: string;
  onChange(topic: string): void;
  /** What the preview shows for an empty topic; when absent, an empty topic has no preview. */
  empty?: string;
}

/** The field for a channel's topic, with a preview of its formatting. */
export function TopicField({ value, onChange, empty }: Props) {
  return (
    <>
      <Field
        label="Tópico"
        placeholder="Sobre o que a turma conversa"
        autoCapitalize="sentences"
        excess={topicExcess(value)}
        value={value}
        onChangeText={onChange}
      />
      {!!(value || empty) && <Note lines={2}>Como fica: {value ? <Fmt text={value} /> : empty}</Note>}
    </>
  );
}
