'use dom';

import { useEffect } from 'react';
import { photoWork } from './photoWork';
import { type PageProps, servePage } from './servePage';

/** The colours of a phone's photos. The bundler makes a page of it. */
export default function PhotoPage(_: PageProps) {
  useEffect(() => servePage(photoWork()), []);
  return null;
}
