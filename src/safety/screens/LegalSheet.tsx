/*
 * Shows the legal documents in a sheet with a tab for each entry of LEGAL_DOCS. It holds no state:
 * the caller owns the chosen document and whether the sheet is open.
 */
import { ScrollView } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { Sheet } from '../../ui/Sheet';
import { Tab, Tabs } from '../../ui/Tabs';
import { styles, useStyles } from '../../ui/theme';
import { LEGAL_DOCS } from '../legal';
import { LegalText } from './LegalText';

interface Props {
  open: boolean;
  doc: LegalDocId;
  /**
   * Must change `doc` in the caller, or pressing a tab has no effect.
   */
  onDoc(doc: LegalDocId): void;
  onClose(): void;
}

/** Both legal documents, one tab each. */
export function LegalSheet({ open, doc, onDoc, onClose }: Props) {
  const s = useStyles(makeStyles);
  // The scroll view is keyed by the document, so a change of tab starts the new text at its top
  // instead of at the old position.
  return (
    <Sheet open={open} onClose={onClose} label="Privacidade e termos">
      <Tabs>
        {Object.values(LEGAL_DOCS).map(({ id, title }) => (
          <Tab key={id} on={id === doc} onPress={() => onDoc(id)}>
            {title}
          </Tab>
        ))}
      </Tabs>
      <ScrollView key={doc} tabIndex={0} contentContainerStyle={s.text}>
        <LegalText id={doc} />
      </ScrollView>
    </Sheet>
  );
}

const makeStyles = styles(() => ({
  text: { paddingHorizontal: 20, paddingTop: 16, paddingBottom: 24 },
}));
