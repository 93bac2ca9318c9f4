/*
 * Draws what lies over the controls of a call: a notice about the connection, and the sheet that
 * is asked for. The cell `openSheet` decides on the sheet, so opening one needs no props passed
 * down to here. In return the call's preferences are copied into the cell `shownPrefs`. Both cells
 * outlive this component, which is why it empties them when it goes.
 */
import { useEffect, useLayoutEffect } from 'react';
import { Text, View } from 'react-native';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { personVolume } from '../prefs';
import { openSheet, shownPrefs } from '../services/callSheets';
import { callNotice } from '../texts';
import { CallDevicesSheet } from './CallDevicesSheet';
import type { CallProps } from './callProps';
import { CALL } from './palette';
import { VolumeStepper } from './VolumeStepper';

/**
 * Looked up by the tone of the notice, so a new tone in `callNotice` needs an entry here.
 */
const NOTICES = {
  bad: { icon: 'zap', color: CALL.error, backgroundColor: 'rgba(209,75,77,0.22)' },
  warn: { icon: 'info', color: CALL.weak, backgroundColor: 'rgba(244,197,106,0.18)' },
} as const;

/**
 * One function for both sheets and for the cleanup. Emptying the cell is what closes a sheet.
 */
const close = () => openSheet.set(null);

/** Overlays of a call's screen: the notice of a bad connection, and the sheets. */
export function CallHost({ call, state }: CallProps) {
  const s = useStyles(makeStyles);
  const sheet = useCell(openSheet);
  const notice = callNotice(state);
  // A layout effect runs before the screen is painted, so readers of the cell need not show a
  // frame with old preferences.
  useLayoutEffect(() => shownPrefs.set(state.prefs), [state.prefs]);
  useEffect(
    () => () => {
      // Without this, the next call would start with the sheet that was open when the last one
      // ended.
      close();
      shownPrefs.set({});
    },
    [],
  );
  return (
    <>
      {notice && (
        <View
          role="alert"
          aria-live="polite"
          style={[s.notice, { backgroundColor: NOTICES[notice.tone].backgroundColor }]}
        >
          <Icon n={NOTICES[notice.tone].icon} s={17} c={NOTICES[notice.tone].color} />
          <Text style={s.noticeText}>{notice.text}</Text>
        </View>
      )}
      {sheet?.k === 'person' && <PersonVolumeSheet call={call} state={state} {...sheet} />}
      <CallDevicesSheet call={call} state={state} open={sheet?.k === 'devices'} onClose={close} />
    </>
  );
}

/**
 * Mounted only while it is asked for, so `open` is constant, unlike the sheet of devices. The
 * volume is read and stored by `id`; the name serves just the texts and the avatar. With the
 * call's sound off a change can't be heard, hence the warning.
 */
function PersonVolumeSheet({ call, state: { prefs }, id, name }: CallProps & { id: string; name: string }) {
  const s = useStyles(makeStyles);
  const title = `Volume de ${name}`;
  return (
    <SheetPage
      open
      onClose={close}
      title={title}
      text="Só você ouve assim. Fica guardado para as próximas chamadas."
      right={<Avatar id={id} name={name} size={36} />}
    >
      <VolumeStepper label={title} value={personVolume(prefs, id)} onChange={(to) => call.setPersonVolume(id, to)} />
      {prefs.deaf && (
        <Text style={s.warning}>O áudio da chamada está desligado: você não ouve ninguém até ligar de novo.</Text>
      )}
    </SheetPage>
  );
}

const makeStyles = styles((t) => ({
  notice: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, borderRadius: 14 },
  noticeText: { flex: 1, fontFamily: t.font, fontSize: 13, lineHeight: 18, color: CALL.text },
  warning: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: ink(t.wa, t) },
}));
