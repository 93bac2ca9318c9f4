import type { DOMProps } from 'expo/dom';
import type { Ref } from 'react';
import { INBOX, type PageWork, serve } from '../../base/hiddenPage';

/** The global object that the web view injects into the page. */
declare const ReactNativeWebView: { postMessage(text: string): void };

/** The props that every hidden page is given. Its component draws nothing and reads none of them. */
export interface PageProps {
  dom: DOMProps;
  ref: Ref<{ injectJavaScript(script: string): unknown }>;
}

/**
 * Runs this work for the app, in a hidden page. The page is a sandbox: once it has loaded what it needs, and before it
 * is given keys or photos, a Content Security Policy cuts it off from everything else.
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
