import { Text, View } from 'react-native';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { READ_RECEIPTS_MAX_AVATARS, type ReadMark, readMarkText } from '../../receipts';

/** Read receipts: who has read up to the message above; in a direct conversation only that it was read. */
export function ReadMarkLine({ mark, dm }: { mark: ReadMark; dm: boolean }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const text = readMarkText(mark, dm);
  const names = mark.readers.map(({ name }) => name).join(', ');
  const faces = dm ? [] : mark.readers.slice(0, READ_RECEIPTS_MAX_AVATARS);
  const others = dm ? 0 : mark.readers.length - faces.length;
  return (
    <View role="img" aria-label={dm ? text : `Lida por ${names}`} style={s.line}>
      <Icon n="check" s={12} c={t.mf} />
      <Text style={s.text}>{text}</Text>
      {faces.length > 0 && (
        <View style={s.faces}>
          {faces.map(({ id, name }, index) => (
            <View key={id} style={[s.face, index > 0 && s.over]}>
              <Avatar id={id} name={name} size={14} />
            </View>
          ))}
        </View>
      )}
      {others > 0 && <Text style={s.text}>+{others}</Text>}
    </View>
  );
}

const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  text: { fontFamily: t.font, fontSize: 11, color: t.mf },
  faces: { flexDirection: 'row' },
  face: { borderWidth: 1, borderColor: t.bg, borderRadius: 8 },
  over: { marginLeft: -4 },
}));
