import { Pressable, Text, View } from 'react-native';
import { albumShown } from '../../../media/albums';
import { onHold } from '../../../platform/views/TapGuard';
import type { ChatLine } from '../../../session/records';
import { styles, useStyles } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';
import { Picture } from '../Picture';

/** An album: photos that somebody sent in a row. The last cell counts those that are not shown. */
export function PhotoGrid({ c, photos }: { c: RowContext; photos: ChatLine[] }) {
  const s = useStyles(makeStyles);
  const { shown, extra } = albumShown(photos.length);
  return (
    <View role="group" aria-label={`${photos.length} fotos`} style={s.grid}>
      {photos.slice(0, shown).map((photo, index) => (
        <GridCell
          key={photo.id}
          c={c}
          l={photo}
          extra={index === shown - 1 ? extra : 0}
          onPress={() => c.openImage(photo, photos)}
        />
      ))}
    </View>
  );
}

interface CellProps {
  c: RowContext;
  l: ChatLine;
  extra: number;
  onPress(): void;
}

function GridCell({ c, l, extra, onPress }: CellProps) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={`Foto ${l.body}${extra ? `, mais ${extra}` : ''}`}
      onPress={onPress}
      {...onHold(() => c.openSheet(l))}
    >
      <Picture session={c.app.session} media={l.media} width={113} height={110} />
      {extra > 0 && (
        <View style={s.veil}>
          <Text style={s.extra}>+{extra}</Text>
        </View>
      )}
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, width: 230 },
  veil: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: '#00000073',
  },
  extra: { fontFamily: t.font, fontSize: 18, fontWeight: '700', color: '#fff' },
}));
