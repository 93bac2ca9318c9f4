import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import type { ImageStep } from '../../media/photoGeometry';

/** A picture at an address, with its size in pixels. */
export interface Picture {
  uri: string;
  width: number;
  height: number;
}

/** Makes a temporary JPEG of the picture after these steps; with `maxSide` it is decoded no larger than that. */
export async function manipulate(uri: string, steps: ImageStep[], quality: number, maxSide?: number): Promise<Picture> {
  const context = ImageManipulator.manipulate(uri, maxSide ? { maxWidth: maxSide, maxHeight: maxSide } : undefined);
  try {
    for (const step of steps) {
      if ('rotate' in step) context.rotate(step.rotate);
      else if ('flip' in step) context.flip(step.flip);
      else if ('crop' in step) context.crop(step.crop);
      else context.resize(step.resize);
    }
    const image = await context.renderAsync().catch((cause) => {
      throw new Error('não deu para abrir a foto', { cause });
    });
    return await image.saveAsync({ format: SaveFormat.JPEG, compress: quality }).finally(() => image.release());
  } finally {
    context.release();
  }
}
