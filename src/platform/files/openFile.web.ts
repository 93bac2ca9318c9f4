import { cell } from '../../base/cell';
import { type AttachmentKind, attachmentKind, mediaType } from '../../media/mediaType';
import type * as native from './openFile';

interface Opened {
  address: string;
  kind: AttachmentKind;
  name: string;
}

/** The file that `OpenedFile` shows. */
export const opened = cell<Opened | null>(null);

/** A browser shows pictures, films, sounds and PDFs itself, and downloads the rest. */
export const openFile: typeof native.openFile = async (address, type, name, awaited = true) => {
  const kind = attachmentKind(type, name);
  // Of documents only PDFs: a page would run in the app's own origin, where its scripts could act as the user.
  const isPdf = mediaType(type) === 'application/pdf' && navigator.pdfViewerEnabled;
  if (kind !== 'document' || isPdf) return awaited ? opened.set({ address, kind, name }) : free(address);
  download(address, name);
  free(address);
};

export const download = (href: string, name: string): void =>
  Object.assign(document.createElement('a'), { href, download: name }).click();

/** Revokes an object URL late enough for a download from it to have begun. */
export const free = (address: string): void => void setTimeout(() => URL.revokeObjectURL(address), 60_000);
