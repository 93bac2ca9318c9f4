/*
 * Lets somebody set the call's volume and choose a device of each kind. The lists are asked for
 * while the sheet is open, and the marked row is a pick made here or else the device the call
 * reports. A pick is marked at once and then handed to `changeDevice`; if that fails, the former
 * mark comes back with a note under that kind.
 */
import { useEffect, useState } from 'react';
import { Framed } from '../../ui/Framed';
import { Note } from '../../ui/form/rows';
import { Icon } from '../../ui/Icon';
import { Labelled } from '../../ui/Labelled';
import { Paragraph } from '../../ui/Paragraph';
import { RadioRows } from '../../ui/RadioRows';
import { SheetPage } from '../../ui/SheetPage';
import { useTheme } from '../../ui/theme';
import { useAnswer } from '../../ui/useAnswer';
import { Waiting } from '../../ui/Waiting';
import { activeDeviceId, DEVICE_KINDS, mediaDeviceName } from '../devices';
import type { DeviceKind } from '../prefs';
import { changeDevice, listDevices, NOT_CHANGED } from '../services/changeDevice';
import type { CallProps } from './callProps';
import { DeafRow, SpeakersVolume } from './VoiceMoreFields';

const ICONS = { audioinput: 'mic', videoinput: 'video', audiooutput: 'volume' } as const;
/**
 * Stands in for the full list when the call's policy forbids video, so that no camera is listed or
 * offered.
 */
const WITHOUT_CAMERA = DEVICE_KINDS.filter(({ kind }) => kind !== 'videoinput');

/** The call's volume, and its microphone, camera and speaker. */
export function CallDevicesSheet({ call, state, open, onClose }: CallProps & { open: boolean; onClose(): void }) {
  const t = useTheme();
  // The picks made here, by kind. They win over what the call reports, and a kind without an entry
  // falls back on the call's active device.
  const [picked, setPicked] = useState<Partial<Record<DeviceKind, string>>>({});
  const [failed, setFailed] = useState<DeviceKind>();
  const kinds = state.policy.noVideo ? WITHOUT_CAMERA : DEVICE_KINDS;
  // The second argument is false while the sheet is closed and otherwise the joined kinds, so it
  // also changes when the policy adds or drops the camera.
  const lists = useAnswer(() => listDevices(kinds), open && kinds.map(({ kind }) => kind).join()).value;
  // The cleanup runs as the sheet closes, not as it opens. `CallHost` keeps this component mounted
  // between openings, which is what lets the speaker's mark survive.
  useEffect(() => {
    if (!open) return;
    return () => {
      setFailed(undefined);
      // Keeps only the speaker, which nothing else reports. The camera may change outside this sheet.
      setPicked(({ audiooutput }) => ({ audiooutput }));
    };
  }, [open]);
  // Stays below the hooks, which React needs to run in the same order on each render, open or
  // closed.
  if (!open) return null;

  // `before` is the device that was marked at the moment of the press, kept so that a failure can
  // restore it.
  const pick = (kind: DeviceKind, id: string, before?: string) => {
    setFailed(undefined);
    setPicked((marks) => ({ ...marks, [kind]: id }));
    changeDevice(call, kind, id, before).catch(() => {
      setFailed(kind);
      // Undone only if this pick is still the marked one. When B is picked and then C, a late
      // failure of B leaves the mark on C.
      setPicked((marks) => (marks[kind] === id ? { ...marks, [kind]: before } : marks));
    });
  };
  return (
    <SheetPage open onClose={onClose} title="Áudio e vídeo" height="80%">
      <Framed>
        <DeafRow call={call} state={state} />
      </Framed>
      <SpeakersVolume call={call} state={state} />
      {!lists && <Waiting />}
      {kinds.map(({ kind, label: name }) => {
        const devices = lists?.[kind];
        // A kind whose list has not come yet draws nothing. An empty speaker list hides its
        // section, while an empty microphone or camera list keeps its heading, with room for the
        // hint about permissions.
        if (!devices || (kind === 'audiooutput' && !devices.length)) return null;
        const label = kind === 'audiooutput' ? 'Saída de som' : name;
        const inUse = picked[kind] ?? activeDeviceId(devices, call.activeDevice(kind));
        return (
          <Labelled key={kind} label={label}>
            {inUse === undefined ? (
              <Paragraph>Nenhum encontrado. Permita o acesso nas configurações do aparelho.</Paragraph>
            ) : (
              <RadioRows
                label={label}
                value={inUse}
                options={devices.map((device, place) => ({
                  value: device.deviceId,
                  label: mediaDeviceName(device, kind, place),
                  lead: <Icon n={ICONS[kind]} s={18} c={t.mf} />,
                }))}
                onChange={(id) => pick(kind, id, inUse)}
              />
            )}
            {failed === kind && <Note alert>{NOT_CHANGED}</Note>}
          </Labelled>
        );
      })}
    </SheetPage>
  );
}
