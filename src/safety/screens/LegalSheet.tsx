import { Pressable, ScrollView, Text, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles } from '../../ui/theme';
import { LEGAL_DOCS } from '../legal';
import { LegalText } from './LegalText';

interface Props {
  open: boolean;
  doc: LegalDocId;
  onDoc(doc: LegalDocId): void;
  onClose(): void;
}

/** Both legal documents, one tab each. */
export function LegalSheet({ open, doc, onDoc, onClose }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Sheet open={open} onClose={onClose} label="Privacidade e termos">
      <View style={s.tabs} role="tablist">
        {Object.values(LEGAL_DOCS).map(({ id, title }) => (
          <Pressable
            key={id}
            role="tab"
            aria-selected={id === doc}
            style={[s.tab, id === doc && s.on]}
            onPress={() => onDoc(id)}
          >
            <Text style={[s.title, id === doc && s.onTitle]}>{title}</Text>
          </Pressable>
        ))}
      </View>
      <ScrollView key={doc} contentContainerStyle={s.text}>
        <LegalText id={doc} />
      </ScrollView>
    </Sheet>
  );
}

const makeStyles = styles((t) => ({
  tabs: { flexDirection: 'row', gap: 8, paddingHorizontal: 16, paddingVertical: 8 },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: t.control + 4,
    paddingHorizontal: 8,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  on: { backgroundColor: t.pr },
  title: { fontFamily: t.font, fontSize: 14, fontWeight: '600', textAlign: 'center', color: t.fg },
  onTitle: { color: t.onPr },
  text: { paddingHorizontal: 20, paddingTop: 8, paddingBottom: 24 },
}));
