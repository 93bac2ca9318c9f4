/*
 * Shows one layout preference, shared by all channels, as radio rows in a sheet, and saves a
 * choice as soon as it is made. The rows show the pending choice while there is one and the value
 * read from the session otherwise.
 */
import { useState } from 'react';
import type { SheetProps } from '../../app/context';
import { Outcome } from '../../ui/Outcome';
import { RadioRows } from '../../ui/RadioRows';
import { SheetPage } from '../../ui/SheetPage';
import { useRefusal } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';
import { MEMBER_GROUPINGS, type MemberGrouping, memberGroupingOf } from '../memberGroups';

/** How the list of a channel's people is grouped. */
export function MemberGroupingSheet({ app: { session }, open, onClose }: SheetProps) {
  const stored = useSession(session, (of) => memberGroupingOf(of.layoutPrefs().members_group));
  // Optimistic update: the choice shows while it is being saved.
  const [pending, setPending] = useState<MemberGrouping | null>(null);
  const [error, setError] = useState('');
  const refusal = useRefusal(open);
  const choose = async (value: MemberGrouping) => {
    setPending(value);
    setError('');
    setError(await session.setLayoutPrefs({ members_group: value }).then(() => '', refusal));
    // Clears only its own choice. If A is picked and then B before the save of A settles, the end
    // of A leaves B pending, so the rows do not jump back. A failed save gets here too, because
    // its rejection has become the error text.
    setPending((latest) => (latest === value ? null : latest));
  };
  const close = () => {
    setError('');
    onClose();
  };
  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Pessoas nos canais"
      text="Como a lista de quem está no canal se organiza. Vale para todos os canais e em todos os seus aparelhos."
    >
      <RadioRows label="Pessoas nos canais" value={pending ?? stored} options={MEMBER_GROUPINGS} onChange={choose} />
      <Outcome error={error} />
    </SheetPage>
  );
}
