/*
 * Lets the user set a default audience for each kind of post. The present choices are loaded
 * through `useAnswer`, and each pick is sent at once, so there is no save button. The server's
 * reply then replaces the loaded choices, which is what moves the control.
 */
import type { SheetProps } from '../../app/context';
import { POST_KIND_LABEL, POST_KINDS, USER_AUDIENCES } from '../../social/posts';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { Segmented } from '../../ui/settings/controls';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';

/**
 * Renames `id` to `v`, the key under which the options are passed to `Segmented`.
 */
const AUDIENCES = USER_AUDIENCES.map(({ id, label }) => ({ v: id, label }));

/** Who sees each kind of post unless its author picks another audience. */
export function PostPrivacySheet({ app: { api }, open, onClose }: SheetProps) {
  const privacy = useAnswer(() => api.privacy(), open);
  const { error, run } = useAction(open);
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
            onChange={(audience) =>
              run(async () => {
                // Sends just the kind that was touched, so the choices for the others are not
                // written again.
                const saved = await api.setPrivacy({ [kind]: audience });
                // Takes over the reply rather than the pick. If the call fails this line is not
                // reached, and the control keeps showing the earlier choice.
                privacy.change(() => saved);
              })
            }
          />
        </Labelled>
      ))}
      <Outcome error={error || privacy.error} />
    </SheetPage>
  );
}
