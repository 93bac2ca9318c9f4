import { Image, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { shortWhen } from '../../base/dates';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine } from '../../session/records';
import { IconBtn } from '../../ui/IconBtn';
import { Layer } from '../../ui/Layer';
import { styles, useStyles } from '../../ui/theme';
import { useBack } from '../../ui/useBack';
import { useMediaSrc } from '../services/useMediaSrc';

interface Props {
  session: ChatSession;
  /** Shows the picture of this line, while there is one. */
  line: ChatLine | null;
  onClose(): void;
}

/** A picture over the whole screen. */
export function ImageViewer({ session, line, onClose }: Props) {
  useBack(onClose, !!line);
  return (
    line && (
      <Layer label={`Foto ${line.body}`}>
        <ViewerBody session={session} line={line} onClose={onClose} />
      </Layer>
    )
  );
}

function ViewerBody({ session, line, onClose }: Props & { line: ChatLine }) {
  const s = useStyles(makeStyles);
  const insets = useSafeAreaInsets();
  const uri = useMediaSrc(session, line.media, 0, 0, true);
  return (
    <View style={[s.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <View style={s.bar}>
        <Text numberOfLines={1} style={s.about}>
          <Text style={s.name}>{line.senderName}</Text> · {shortWhen(line.ts)}
        </Text>
        <IconBtn n="x" label="Fechar" size={44} color="#fff" onPress={onClose} />
      </View>
      {uri ? (
        <Image source={{ uri }} aria-label={line.body} resizeMode="contain" style={s.picture} />
      ) : (
        <View style={s.waiting}>
          <Text style={s.note}>Carregando a foto…</Text>
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: '#000' },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 56, paddingLeft: 16, paddingRight: 6 },
  about: { flex: 1, fontFamily: t.font, fontSize: 15, color: '#f2efec' },
  name: { fontWeight: '700' },
  picture: { flex: 1, width: '100%' },
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  note: { fontFamily: t.font, fontSize: 15, color: '#aaa39e' },
}));
