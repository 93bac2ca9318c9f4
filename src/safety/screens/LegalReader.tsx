/*
 * Shows one legal document as a full page, with a scrolling text above a button that leads back.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { styles, useStyles } from '../../ui/theme';
import { LegalText } from './LegalText';

export default function LegalReader({ id, onBack }: { id: LegalDocId; onBack(): void }) {
  const s = useStyles(makeStyles);
  // The scroll view takes the space that is left, so the button stays visible below it however
  // long the document is. The tab index lets a keyboard reach and scroll the text.
  return (
    <View style={s.reader}>
      <ScrollView tabIndex={0} style={s.reader} contentContainerStyle={s.content}>
        <LegalText id={id} />
      </ScrollView>
      <Pressable role="button" style={s.back} onPress={onBack}>
        <Text style={s.label}>Voltar</Text>
      </Pressable>
    </View>
  );
}

const makeStyles = styles((t) => ({
  reader: { flex: 1 },
  content: { paddingHorizontal: 20, paddingTop: 8, paddingBottom: 12 },
  back: { alignItems: 'center', justifyContent: 'center', minHeight: 48 },
  label: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.prt },
}));
