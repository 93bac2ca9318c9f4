import { type ReactNode, useEffect, useRef, useState } from 'react';
import { refusalOf } from '../../../base/failures';
import { type EditedPhoto, PHOTO_QUALITY, type PhotoEdit } from '../../photoEdit';
import { fotoRender, type PhotoSource } from '../../services/fotoRender';
import { CapturaCamadas } from './CapturaCamadas';

/** Makes the finished photo, one at a time; the caller draws `capture`. What comes after it has gone is deleted. */
export function useFinish(
  onDone: (result: EditedPhoto, edit: PhotoEdit) => void,
  onFail: (text: string) => void,
): { busy: boolean; finish(source: PhotoSource, edit: PhotoEdit, maxSide: number): Promise<void>; capture: ReactNode } {
  const [busy, setBusy] = useState(false);
  const [job, setJob] = useState<{ base: EditedPhoto; edit: PhotoEdit }>();
  // Two taps can come before one drawing.
  const now = useRef({ open: false, busy: false }).current;
  useEffect(() => {
    now.open = true;
    return () => {
      now.open = false;
    };
  }, [now]);
  useEffect(() => () => fotoRender.release(job?.base.uri), [job]);

  const fail = (failure: unknown) => {
    now.busy = false;
    setBusy(false);
    setJob(undefined);
    onFail(refusalOf(failure, 'não deu para gerar a foto'));
  };

  const finish = async (source: PhotoSource, edit: PhotoEdit, maxSide: number) => {
    if (now.busy) return;
    now.busy = true;
    setBusy(true);
    const base = await fotoRender.exportEdit(source, edit, maxSide).catch(fail);
    if (!base) return;
    if (!now.open) fotoRender.release(base.uri);
    else if (edit.layers.length || edit.strokes.length) setJob({ base, edit });
    else onDone(base, edit);
  };

  const capture = job && (
    <CapturaCamadas
      {...job}
      name={job.base.blob.name}
      quality={PHOTO_QUALITY}
      onDone={(result) => onDone(result, job.edit)}
      onFail={fail}
    />
  );
  return { busy, finish, capture };
}
