/*
 * Centres the name of the day that a timestamp falls on, in small muted type.
 */
import { Text, View } from 'react-native';
import { dayName } from '../../../base/calendar';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';

/** Stands above the first message of a day. */
export function DayLine({ at }: { at: number }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.line}>
      <Text style={s.day}>{dayName(at)}</Text>
    </View>
  );
}

/**
 * Takes the look besides the theme, because the font helper needs both to build the text style.
 */
const makeStyles = styles((t, look) => ({
  line: { alignItems: 'center', paddingHorizontal: 14, paddingTop: 16, paddingBottom: 4 },
  day: fontOf(t, look)(12, { fontWeight: '600', color: t.mf }),
}));
