/*
 * Turns an edit into a finished file in up to two stages. `finish` exports the base photo; without
 * layers or strokes that is already the result, otherwise it becomes a job whose `capture`
 * element, once rendered by the caller, delivers the result.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { refusalOf } from '../../../base/failures';
import { useIsShown } from '../../../ui/useIsShown';
import { type EditedPhoto, PHOTO_QUALITY, type PhotoEdit } from '../../photoEdit';
import { fotoRender, type PhotoSource } from '../../services/fotoRender';
import { CapturaCamadas } from './CapturaCamadas';

/** Exports the finished photo, one at a time; the caller renders `capture`. What comes after unmounting is deleted. */
export function useFinish(
  onDone: (result: EditedPhoto, edit: PhotoEdit) => void,
  onFail: (text: string) => void,
): { busy: boolean; finish(source: PhotoSource, edit: PhotoEdit, maxSide: number): Promise<void>; capture: ReactNode } {
  const [busy, setBusy] = useState(false);
  const [job, setJob] = useState<{ base: EditedPhoto; edit: PhotoEdit }>();
  // A ref, since two taps can come before one render.
  const running = useRef(false);
  const isShown = useIsShown();
  // Frees a job's base photo when the job is replaced or cleared, or on unmount. A base handed
  // straight to `onDone` never becomes a job, so it is not released here.
  useEffect(() => () => fotoRender.release(job?.base.uri), [job]);

  const fail = (failure: unknown) => {
    running.current = false;
    setBusy(false);
    setJob(undefined);
    onFail(refusalOf(failure, 'não deu para gerar a foto'));
  };

  const finish = async (source: PhotoSource, edit: PhotoEdit, maxSide: number) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    // `fail` returns nothing, so after a failed export `base` is undefined and the next line
    // stops.
    const base = await fotoRender.exportEdit(source, edit, maxSide).catch(fail);
    if (!base) return;
    if (!isShown()) fotoRender.release(base.uri);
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
