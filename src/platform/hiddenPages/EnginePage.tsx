'use dom';

import wasmFile from 'crypto.wasm';
import { useEffect } from 'react';
import { engineWork } from '../../crypto/motor/page/engineWork';
import { wasmEngine } from '../../crypto/motor/wasmMotor';
import { type PageProps, servePage } from './servePage';

/** The page has a `file:` address, from which `fetch` can't read. */
const read = (address: string) =>
  new Promise<ArrayBuffer>((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('GET', address);
    request.responseType = 'arraybuffer';
    request.onload = () => resolve(request.response);
    request.onerror = () => reject(new Error(`${address} can't be read`));
    request.send();
  });

const load = async () => wasmEngine(await WebAssembly.compile(await read(wasmFile)));

/** The encryption of a phone without the native engine: a DOM component, which the bundler makes a web page of. */
export default function EnginePage(_: PageProps) {
  useEffect(() => servePage(engineWork(load())), []);
  return null;
}
