import { get, path } from './operation';

export const gifs = {
  gifs: (q = '', pos = '') => get<GifPage>(path`/v1/gifs?q=${q}&pos=${pos}`),
};

export interface GifItem {
  id: string;
  /** The address of a small moving preview. */
  preview: string;
  w?: number;
  h?: number;
  url: string;
  title: string;
}

/** A page with its cursor: `next` is the `pos` of the following page, absent on the last. */
export interface GifPage {
  results: GifItem[];
  next?: string;
}
