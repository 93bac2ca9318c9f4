import { ignore } from '../../base/ignore';
import { mayBeHeard, NO_MIC_TEXT } from '../callState';
import { type CallPrefs, clampVolume, DEFAULT_PREFS, type DeviceKind, type InputMode, keptVolumes } from '../prefs';
import { CallConnection } from './CallConnection';
import { carregarLivekit } from './livekit';

/**
 * The user's calls and their controls. Outside a call the controls change only the preferences. Failures are written to
 * the state's `error`.
 */
export class CallController extends CallConnection {
  /** May prompt for the permission to use the devices. */
  static async devices(kind: DeviceKind): Promise<MediaDeviceInfo[]> {
    return (await carregarLivekit()).Room.getLocalDevices(kind, true);
  }

  /** During a call, only volumes and the input mode take effect at once; the rest applies to the next call. */
  updatePrefs({ inputMode, ...fields }: Partial<CallPrefs>): void {
    this.setPrefs(fields);
    if (inputMode && inputMode !== this.getState().prefs.inputMode) ignore(this.setInputMode(inputMode));
  }

  resetPrefs(): void {
    this.updatePrefs({ ...DEFAULT_PREFS, devices: this.getState().prefs.devices });
  }

  setInputMode(inputMode: InputMode): Promise<void> {
    return this.changeMic({ inputMode });
  }

  async pttDown(): Promise<void> {
    const state = this.getState();
    if (state.prefs.inputMode !== 'ptt' || state.pttHeld || !this.room || !mayBeHeard(state)) return;
    this.set({ pttHeld: true });
    await this.applyMic();
  }

  async pttUp(): Promise<void> {
    if (this.getState().pttHeld) await this.changeMic({});
  }

  /** With push-to-talk, arms or disarms the microphone instead of opening it. */
  async toggleMic(): Promise<void> {
    const { prefs, policy, micOn } = this.getState();
    if (policy.noMic && !micOn) return this.tell(NO_MIC_TEXT);
    const isOn = this.call && prefs.inputMode === 'voice' ? micOn : prefs.mic && !prefs.deaf;
    await this.changeMic(isOn ? { mic: false } : { mic: true, deaf: false });
  }

  /** During a call, switches the camera for that call alone; the preference applies again to the next one. */
  async toggleCam(): Promise<void> {
    const { prefs, policy, camOn } = this.getState();
    if (!this.call) return this.setPrefs({ cam: !prefs.cam });
    if (!camOn && policy.noVideo) return this.tell('Este canal não usa vídeo nas chamadas (-V).');
    if (camOn && policy.videoOnly) return this.tell('Este canal pede a câmera ligada nas chamadas (+C).');
    this.call.wantsCamera = !camOn;
    await this.switch('camera', !camOn);
  }

  toggleDeaf(): Promise<void> {
    return this.changeMic({ deaf: !this.getState().prefs.deaf });
  }

  /** Dormant: a call has no button to share the screen yet. */
  async toggleScreen(): Promise<void> {
    const { room } = this;
    const me = room?.localParticipant;
    await me?.setScreenShareEnabled(!me.isScreenShareEnabled, { audio: false }).catch(() => {
      if (room === this.room) this.tell('Compartilhamento de tela cancelado ou não suportado');
    });
    this.refresh();
  }

  setVolume(volume: number): void {
    this.setPrefs({ volume: clampVolume(volume, 1) });
  }

  setPersonVolume(identity: string, volume: number): void {
    this.setPrefs({ peopleVolume: keptVolumes({ ...this.getState().prefs.peopleVolume, [identity]: volume }) });
  }

  /** Rejects when the call can't switch to the device. */
  async useDevice(kind: DeviceKind, id: string): Promise<void> {
    this.setPrefs({ devices: { ...this.getState().prefs.devices, [kind]: id } });
    await this.call?.room?.switchActiveDevice(kind, id);
  }

  activeDevice(kind: DeviceKind): string | undefined {
    return this.room?.getActiveDevice(kind) ?? this.getState().prefs.devices[kind];
  }

  private setPrefs(fields: Partial<CallPrefs>, pttHeld = this.getState().pttHeld): void {
    const { prefs } = this.getState();
    this.set({ prefs: Object.keys(fields).length ? { ...prefs, ...fields } : prefs, pttHeld });
    if ('volume' in fields || 'peopleVolume' in fields || 'deaf' in fields) this.applyVolumes();
  }

  /** Any change of the microphone releases push-to-talk. */
  private changeMic(fields: Partial<CallPrefs>): Promise<void> {
    this.setPrefs(fields, false);
    return this.applyMic();
  }
}
