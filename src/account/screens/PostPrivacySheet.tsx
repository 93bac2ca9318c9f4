/*
 * Lets the user choose the default audience for each kind of post. A choice is sent at once, and
 * the server's reply, not the choice itself, becomes the value shown. After a failure the control
 * therefore still shows the last saved audience, with the reason below.
 */
import { useState } from 'react';
import type { Privacy } from '../../api/account';
import type { SheetProps } from '../../app/context';
import { queue } from '../../base/promises';
import { POST_KIND_LABEL, POST_KINDS, USER_AUDIENCES } from '../../social/posts';
import { Segmented } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { useRefusal } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';

/**
 * Puts the audiences into the shape that Segmented takes, with `v` as the value.
 */
const AUDIENCES = USER_AUDIENCES.map(({ id, label }) => ({ v: id, label }));

/** Who sees each kind of post unless its author picks another audience. */
export function PostPrivacySheet({ app: { api }, open, onClose }: SheetProps) {
  const privacy = useAnswer(() => api.privacy(), open);
  // Requests are queued: the last answer has to be that of the last choice.
  const [inTurn] = useState(queue);
  const [error, setError] = useState('');
  const refusal = useRefusal(open);
  // Sends only the kind that changed, as in `{ [kind]: audience }`, and takes the whole settings
  // from the reply.
  const choose = async (choice: Partial<Privacy>) => {
    setError('');
    try {
      const saved = await inTurn(() => api.setPrivacy(choice));
      privacy.change(() => saved);
    } catch (failure) {
      setError(refusal(failure));
    }
  };
  // Until the settings have loaded, no segment is selected and the controls are disabled, so a
  // choice cannot be made against unknown values.
  return (
    <SheetPage
      open={open}
      onClose={onClose}
      title="Quem vê suas publicações"
      text="Cada tipo tem a sua escolha. Todos começam como público."
    >
      {POST_KINDS.map((kind) => (
        <Labelled key={kind} label={POST_KIND_LABEL[kind]}>
          <Segmented
            label={POST_KIND_LABEL[kind]}
            value={privacy.value?.[kind]}
            options={AUDIENCES}
            lines={2}
            disabled={!privacy.value}
            onChange={(audience) => choose({ [kind]: audience })}
          />
        </Labelled>
      ))}
      <Outcome error={error || privacy.error} />
    </SheetPage>
  );
}
