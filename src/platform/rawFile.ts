/**
 * A file that somebody picked or took, as the device holds it: a photo still tells where it was taken. Only
 * `media/services/pickMedia.ts` reads photos for sending.
 */
export interface RawFile {
  /** Set for a file of an open `Library`. */
  id?: string;
  uri: string;
  video: boolean;
  nome?: string;
  /** The MIME type, where the device tells it. */
  tipo?: string;
  dims?: { w: number; h: number };
  /** In seconds. */
  duracao?: number;
}

export const dimsOf = ({ width: w, height: h }: { width: number; height: number }): RawFile['dims'] =>
  w && h ? { w, h } : undefined;
