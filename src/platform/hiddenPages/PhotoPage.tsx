'use dom';

import { useEffect } from 'react';
import { photoWork } from './photoWork';
import { type PageProps, servePage } from './servePage';

/** The colour filters for a phone's photos: a DOM component, which the bundler makes a web page of. */
export default function PhotoPage(_: PageProps) {
  useEffect(() => servePage(photoWork()), []);
  return null;
}
