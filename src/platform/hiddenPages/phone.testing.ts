import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { createElement, type ReactNode, type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { create, type ReactTestRenderer } from 'react-test-renderer';
import { afterAll, vi } from 'vitest';
import { ignore } from '../../base/ignore';
import '../standIns/crypto.testing';
import '../standIns/disk.testing';

// A fake phone without `VorlaCifra`. All JavaScript is the app's and Expo's own; only what is native is replaced.
vi.stubGlobal('__DEV__', false);
vi.stubEnv('EXPO_OS', 'android');
vi.mock('../../ui/Failed', () => ({}));
vi.mock('react-native', () => ({
  TurboModuleRegistry: { get: () => null },
  View: ({ children }: { children: ReactNode }) => children,
}));
vi.mock('expo-secure-store', () => ({
  getItemAsync: async (key: string) => phone.secrets.get(key) ?? null,
  deleteItemAsync: async (key: string) => void phone.secrets.delete(key),
  setItemAsync: async (key: string, value: string) => void phone.secrets.set(key, value),
}));
vi.mock('../../../node_modules/expo/build/dom/webview/ExpoDOMWebView.js', () => ({ default: ChromiumView }));
vi.mock('../../../node_modules/expo/build/dom/base.js', () => ({ getBaseURL: () => pathToFileURL(files).href }));
// The stub that the bundler leaves of a 'use dom' file in the phone's own bundle.
const pageWith = async (mark: string) => {
  const { WebView } = await import('expo/dom/internal');
  return { default: (props: { ref: never }) => createElement(WebView, { ...props, filePath: pageFile(mark) }) };
};
vi.mock('./EnginePage', () => pageWith('OlmMachine'));
vi.mock('./PhotoPage', () => pageWith('toDataURL'));

const home = mkdtempSync(join(tmpdir(), 'vorla-phone-'));
const files = join(home, 'files');

/** Lays the Android export out as a phone keeps it: in one folder, each file with its extension. */
function install(): void {
  const exported = process.env.ANDROID_EXPORT!;
  const { assets } = JSON.parse(readFileSync(join(exported, 'metadata.json'), 'utf8')).fileMetadata.android;
  mkdirSync(files, { recursive: true });
  for (const { path, ext } of assets) {
    copyFileSync(join(exported, path), join(files, `${basename(path, `.${ext}`)}.${ext}`));
  }
}

const fileOf = (ending: string) => join(files, readdirSync(files).find((name) => name.endsWith(ending))!);

/** The HTML file whose script contains that word. */
const pageFile = (mark: string) =>
  readdirSync(files).find((name) => {
    const [, script] = /src="\.\/(\w+\.js)"/.exec(name.endsWith('.html') ? read(name) : '') ?? [];
    return script && read(script).includes(mark);
  })!;
const read = (name: string) => readFileSync(join(files, name), 'utf8');

let browser: BrowserContext | undefined;
let screen: ReactTestRenderer | undefined;
let fatal: RegExp[] = [];

export const phone = {
  secrets: new Map<string, string>(),
  /** Every web view that was opened. */
  pages: [] as Page[],
  /** What the web views were given as props, and what they logged. */
  visible: [] as string[],
  /** The addresses that the web views asked for. */
  loaded: [] as string[],
  fileOf,

  /** Boots the phone, or reboots it: only the disk survives. */
  async start(): Promise<void> {
    await phone.stop();
    install();
    browser = await chromium.launchPersistentContext(join(home, 'data'), {
      executablePath: process.env.CHROMIUM,
      args: ['--allow-file-access-from-files'],
    });
    const { HiddenPages } = await import('./HiddenPages');
    screen = create(createElement(HiddenPages));
  },

  async stop(): Promise<void> {
    screen?.unmount();
    await browser?.close();
  },

  /** Kills the page's process at the next question that matches the first pattern, then the second, and so on. */
  losePageAt(...questions: RegExp[]): void {
    fatal = questions;
  },
};

afterAll(async () => {
  await phone.stop();
  rmSync(home, { recursive: true });
});

interface ViewProps {
  ref: Ref<unknown>;
  source: { uri: string };
  injectedJavaScriptObject: object;
  onMessage(event: { nativeEvent: { data: string } }): void;
  onRenderProcessGone(): void;
}

async function openView({ ref: _, ...props }: ViewProps): Promise<Page> {
  const page = await browser!.newPage();
  phone.pages.push(page);
  phone.visible.push(JSON.stringify(props));
  page.on('console', (line) => phone.visible.push(line.text()));
  page.on('request', (request) => phone.loaded.push(request.url()));
  page.on('crash', () => props.onRenderProcessGone());
  await page.exposeFunction('toPhone', (data: string) => props.onMessage({ nativeEvent: { data } }));
  const injected = JSON.stringify(JSON.stringify(props.injectedJavaScriptObject));
  await page.addInitScript(`ReactNativeWebView = { postMessage: toPhone, injectedObjectJson: () => ${injected} }`);
  await page.goto(props.source.uri);
  return page;
}

/** A fake of Android's web view: a page in Chromium. */
function ChromiumView(props: ViewProps) {
  const [opening] = useState(() => openView(props));
  useEffect(() => () => ignore(opening.then((page) => page.close())), [opening]);
  useImperativeHandle(props.ref, () => ({
    injectJavaScript(script: string) {
      const lost = fatal[0]?.test(script);
      if (lost) fatal.shift();
      ignore(opening.then((page) => (lost ? page.goto('chrome://kill') : page.evaluate(script))));
    },
  }));
  return null;
}
