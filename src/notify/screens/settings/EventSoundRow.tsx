/*
 * Draws the settings of one sound event: a switch and, while it is on, a second row to choose the
 * sound, test it and step its volume. No state is kept here: the values come in as props, and a
 * change goes out as a partial record that the caller merges. Choosing and playing are left to the
 * caller as well.
 */
import { Pressable, Text, View } from 'react-native';
import { Row, Toggle } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { EventSound } from '../../sounds';
import type { SoundEventRow } from '../../soundTables';
import { Steps } from './steppers';

interface Props {
  event: SoundEventRow;
  /**
   * Its `sound` is an id, where 'none' stands for silence and disables the test button.
   */
  value: EventSound;
  /** Name of the chosen sound. */
  name: string;
  /**
   * Gets only the field that changes, such as `{ volume: 60 }`, so the others must be kept by
   * whoever merges it.
   */
  onChange(change: Partial<EventSound>): void;
  onPick(): void;
  onTest(): void;
}

export function EventSoundRow({ event: { label, text }, value, name, onChange, onPick, onTest }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Switching off hides the second row but sends only `on`, not a new sound or volume.
  const { on, sound, volume } = value;
  return (
    <>
      <Toggle title={label} hint={text} on={on} onChange={() => onChange({ on: !on })} />
      {on && (
        <View style={s.joined}>
          <Row>
            <View style={s.controls}>
              <Pressable role="button" aria-label={`Som de ${label}: ${name}. Trocar`} onPress={onPick} style={s.sound}>
                <Icon n="volume" s={16} c={t.mf} />
                <Text numberOfLines={1} style={s.name}>
                  {name}
                </Text>
                <Icon n="chevD" s={16} c={t.mf} />
              </Pressable>
              <IconBtn
                soft
                size={32}
                n="play"
                label={`Testar som de ${label}`}
                disabled={sound === 'none'}
                onPress={onTest}
              />
              <Steps label={`Volume de ${label}`} value={volume} onChange={(next) => onChange({ volume: next })} />
            </View>
          </Row>
        </View>
      )}
    </>
  );
}

/**
 * The overlap follows the theme's spacing: 12 at a `space` of 1, 15 at 1.25.
 */
const makeStyles = styles((t) => ({
  // Covers the divider under the switch, so that both look like one row.
  joined: { marginTop: -Math.round(12 * t.space), backgroundColor: t.card },
  controls: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  sound: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 34,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
  },
  name: { flex: 1, fontFamily: t.font, fontSize: 13.5, color: t.fg },
}));
