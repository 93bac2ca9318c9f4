/*
 * Loads the audit entries of the account on view and lists each with its time and a sentence made
 * by auditText.
 */
import { Text } from 'react-native';
import type { FamilyApi } from '../../../api/family';
import { Answered } from '../../../ui/Answered';
import { useStyles } from '../../../ui/theme';
import { useAnswer } from '../../../ui/useAnswer';
import { auditText, familyWhen } from '../../familyTexts';
import { textStyles } from '../textStyles';
import { CardRow, FamilyCard, NoRows, type Shown } from './pieces';

/** Who did what in the family; the dependent reads the same list. */
export function Registro({ api, sum, name }: Shown & { api: FamilyApi }) {
  const x = useStyles(textStyles);
  // useAnswer is a hook although it stands inside the JSX, so it must run on every render and may
  // not move into a condition or the callback below. The list is not fetched again while the page
  // stays open; the center's key remounts the page for another dependent or tab, which loads it
  // anew. Entries are keyed by their place, which holds as long as the list does not change.
  return (
    <>
      <Text style={x.small}>
        Cada vínculo, pedido, decisão, mudança de regra e leitura das conversas externas, com quem fez e quando.
      </Text>
      <Answered answer={useAnswer(() => api.audit(sum.user))}>
        {(entries) => (
          <FamilyCard rows>
            {!entries.length && <NoRows text="Nada registrado." />}
            {entries.map((entry, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list is loaded once
              <CardRow key={place} lead={<Text style={[x.time, { width: 90 }]}>{familyWhen(entry.at)}</Text>}>
                <Text style={x.body}>{auditText(entry, name)}</Text>
              </CardRow>
            ))}
          </FamilyCard>
        )}
      </Answered>
    </>
  );
}
