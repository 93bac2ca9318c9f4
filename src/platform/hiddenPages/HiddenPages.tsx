import { type ComponentType, useEffect } from 'react';
import { View } from 'react-native';
import { cell } from '../../base/cell';
import type { PageEvents, PageOpener } from '../../base/hiddenPage';
import { ignore } from '../../base/ignore';
import { Guard } from '../../ui/Guard';
import { useCell } from '../../ui/useCell';
import type { PageProps } from './servePage';

interface Page extends PageEvents {
  key: number;
  Content: ComponentType<PageProps>;
  view: { current: { injectJavaScript(script: string): unknown } | null };
}

const wanted = cell<Page[]>([]);
let pages = 0;

export const pageOpener =
  (Content: ComponentType<PageProps>): PageOpener =>
  (events) => {
    const page: Page = { ...events, Content, key: ++pages, view: { current: null } };
    wanted.set([...wanted.get(), page]);
    return {
      // Rejects when the web view is gone, which `onGone` reports.
      run: (script) => ignore(Promise.resolve(page.view.current?.injectJavaScript(script))),
      close: () => wanted.set(wanted.get().filter((other) => other !== page)),
    };
  };

/** Hosts the hidden web views that a phone uses as workers, where its script engine is slow or lacks WebAssembly. */
export function HiddenPages() {
  // The JavaScript context can outlive the views.
  useEffect(
    () => () => {
      for (const page of wanted.get()) page.onGone();
    },
    [],
  );
  return useCell(wanted).map(({ key, Content, view, onMessage, onGone }) => (
    // After its render process was killed, a web view can't be used again: each page gets a new one.
    <View key={key} style={HIDDEN} importantForAccessibility="no-hide-descendants">
      <Guard instead={() => null}>
        <Content
          ref={view}
          dom={{
            containerStyle: { flex: 0, width: 1, height: 1 },
            onMessage: ({ nativeEvent }: { nativeEvent: { data: string } }) => onMessage(nativeEvent.data),
            onRenderProcessGone: onGone,
          }}
        />
      </Guard>
    </View>
  ));
}

const HIDDEN = { position: 'absolute', width: 0, height: 0, overflow: 'hidden', pointerEvents: 'none' } as const;
