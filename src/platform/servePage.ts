import type { DOMProps } from 'expo/dom';
import type { Ref } from 'react';
import { INBOX, type PageWork, serve } from '../base/hiddenPage';

/** What the web view puts on the page's global object. */
declare const ReactNativeWebView: { postMessage(text: string): void };

/** What a hidden page's component is given. It draws nothing and reads none of it. */
export interface PageProps {
  dom: DOMProps;
  ref: Ref<{ injectJavaScript(script: string): unknown }>;
}

/**
 * Does this work for the app, in a hidden page of it. Once the page has all that it needs, and before it is given keys
 * or photos, it can reach nothing any more.
 */
export function servePage({ started, ...work }: PageWork): void {
  const alone = started.then((about) => {
    const policy = { httpEquiv: 'Content-Security-Policy', content: "default-src 'none'" };
    document.head.append(Object.assign(document.createElement('meta'), policy));
    return about;
  });
  const inbox = serve({ started: alone, ...work }, (answer) => ReactNativeWebView.postMessage(answer));
  Object.assign(window, { [INBOX]: inbox });
}
