/*
 * Loads a photo's source for as long as the component shows it, and releases it when the photo
 * changes or the component unmounts.
 */
import { useEffect, useState } from 'react';
import { refusalOf } from '../../base/failures';
import { fotoRender, type PhotoSource } from './fotoRender';
import type { PickedMedia } from './pickMedia';
import { Previews } from './previews';

export interface OpenPhoto {
  source: PhotoSource;
  previews: Previews;
}

/** Opens a photo for editing, until the caller unmounts; or tells why it did not open. */
export function usePhotoSource({ blob, uri, dims }: PickedMedia): { photo?: OpenPhoto; error?: string } {
  const [state, setState] = useState<{ photo?: OpenPhoto; error?: string }>({});
  // Taken apart into numbers for the dependency list: a new `dims` object with the same size must
  // not open the photo again.
  const { w, h } = dims ?? {};
  useEffect(() => {
    let wanted = true;
    let previews: Previews | undefined;
    const loading = fotoRender.loadSource(blob, uri, w && h ? { w, h } : undefined);
    loading.then(
      (source) => {
        // The cleanup has already run, so `Previews` made now would never be stopped.
        if (!wanted) return;
        previews = new Previews(source);
        setState({ photo: { source, previews } });
      },
      (failure) => wanted && setState({ error: refusalOf(failure, 'não deu para abrir a foto') }),
    );
    return () => {
      wanted = false;
      previews?.stop();
      // Waits for the load, so a source that arrives after the cleanup is released too. A failed
      // load has nothing to release.
      loading.then(fotoRender.releaseSource, () => {});
      setState({});
    };
  }, [blob, uri, w, h]);
  return state;
}
