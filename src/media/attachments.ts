import type { IconName } from '../ui/iconPaths';

export type PickKind = 'audio' | 'video' | 'file' | 'photo' | 'camera';

/** What can be sent from the device, in the order of the menu. */
export const ATTACH_MENU: { kind: PickKind; label: string; icon: IconName }[] = [
  { kind: 'audio', label: 'Áudio', icon: 'mic' },
  { kind: 'video', label: 'Vídeo', icon: 'video' },
  { kind: 'file', label: 'Documento', icon: 'file' },
  { kind: 'photo', label: 'Foto', icon: 'image' },
];

/** The MIME types that each kind takes. */
export const ATTACH_ACCEPT: Record<PickKind, string> = {
  photo: 'image/*',
  video: 'video/*',
  audio: 'audio/*',
  file: '*/*',
  camera: 'image/*',
};
