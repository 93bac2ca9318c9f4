'use dom';

import wasmFile from 'crypto.wasm';
import type { DOMProps } from 'expo/dom';
import { type Ref, useEffect } from 'react';
import { INBOX } from '../crypto/motor/page/messages';
import { serve } from '../crypto/motor/page/serve';
import { wasmEngine } from '../crypto/motor/wasmMotor';

/** What the web view puts on the page's global object. */
declare const ReactNativeWebView: { postMessage(text: string): void };

/** The page is a file of the app, and `fetch` reads no files. */
const read = (address: string) =>
  new Promise<ArrayBuffer>((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('GET', address);
    request.responseType = 'arraybuffer';
    request.onload = () => resolve(request.response);
    request.onerror = () => reject(new Error(`${address} can't be read`));
    request.send();
  });

async function load() {
  const address = URL.createObjectURL(new Blob([await read(wasmFile)], { type: 'application/wasm' }));
  const engine = await wasmEngine(address);
  URL.revokeObjectURL(address);
  // The page has all that it needs, and is about to hold keys: from here on it can reach nothing.
  const policy = { httpEquiv: 'Content-Security-Policy', content: "default-src 'none'" };
  document.head.append(Object.assign(document.createElement('meta'), policy));
  return engine;
}

interface Props {
  dom: DOMProps;
  ref: Ref<{ injectJavaScript(script: string): unknown }>;
}

/** What runs in a phone's hidden web view; the bundler makes a page of it. It draws nothing and reads no props. */
export default function EnginePage(_: Props) {
  useEffect(() => {
    Object.assign(window, { [INBOX]: serve(load(), (answer) => ReactNativeWebView.postMessage(answer)) });
  }, []);
  return null;
}
