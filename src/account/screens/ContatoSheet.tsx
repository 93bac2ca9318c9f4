/*
 * Loads the account's contact data and draws one Campo for the e-mail and one for the phone. Both
 * read the same answer `c`, and both get `contact.load` as their onChange, so a change reported by
 * either of them fetches the data again for the two.
 */
import type { SheetProps } from '../../app/context';
import { Answered } from '../../ui/Answered';
import { SheetPage } from '../../ui/SheetPage';
import { useAnswer } from '../../ui/useAnswer';
import { Campo } from './Campo';

/** The account's e-mail address and phone number, each confirmed by a code. */
export function ContatoSheet({ app, open, onClose }: SheetProps) {
  const contact = useAnswer(() => app.api.contact(), open);
  return (
    <SheetPage
      open={open}
      onClose={onClose}
      title="E-mail e telefone"
      text="Cada e-mail e telefone pertence a uma só conta e precisa ser confirmado com um código. O e-mail também serve para redefinir o PIN da cifra."
    >
      <Answered answer={contact}>
        {(c) =>
          (['email', 'telefone'] as const).map((tipo) => (
            <Campo key={tipo} app={app} tipo={tipo} c={c} onChange={contact.load} />
          ))
        }
      </Answered>
    </SheetPage>
  );
}
