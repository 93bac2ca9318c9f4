import { useEffect } from 'react';
import { View } from 'react-native';
import { cell } from '../base/cell';
import { ignore } from '../base/ignore';
import type { PageEvents, PageOpener } from '../crypto/motor/page/Bridge';
import { Guard } from '../ui/Guard';
import { useCell } from '../ui/useCell';
import EnginePage from './EnginePage';

interface Page extends PageEvents {
  key: number;
  view: { current: { injectJavaScript(script: string): unknown } | null };
}

const wanted = cell<Page | null>(null);
let pages = 0;

export const openPage: PageOpener = (events) => {
  const page: Page = { ...events, key: ++pages, view: { current: null } };
  wanted.set(page);
  return {
    // It fails when the view is gone, which `onGone` tells.
    run: (script) => ignore(Promise.resolve(page.view.current?.injectJavaScript(script))),
    close: () => wanted.set(null),
  };
};

/** The place of the web view in which a phone without the native engine encrypts; empty until that is asked for. */
export function EngineView() {
  const page = useCell(wanted);
  // The app's scripts can outlive its views.
  useEffect(() => () => wanted.get()?.onGone(), []);
  if (!page) return null;
  return (
    // A web view whose process was ended is of no more use: each page gets a new one.
    <View key={page.key} style={HIDDEN} importantForAccessibility="no-hide-descendants">
      <Guard instead={() => null}>
        <EnginePage
          ref={page.view}
          dom={{
            containerStyle: { flex: 0, width: 1, height: 1 },
            onMessage: ({ nativeEvent }: { nativeEvent: { data: string } }) => page.onMessage(nativeEvent.data),
            onRenderProcessGone: page.onGone,
          }}
        />
      </Guard>
    </View>
  );
}

const HIDDEN = { position: 'absolute', width: 0, height: 0, overflow: 'hidden', pointerEvents: 'none' } as const;
