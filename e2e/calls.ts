import { type Browser, expect, type Locator, type Page } from '@playwright/test';
import type * as Livekit from 'livekit-client';
import type { Person } from '../server/testing';
import { path } from '../src/api/operation';
import { adult, apiOf, button, matrix, nick, openAs } from './people';

declare global {
  interface Window {
    /** Every track that the page ever captured. */
    captured: MediaStreamTrack[];
    /** Analysers at the audio output, one for each voice of the others. */
    ears: AnalyserNode[];
    connections: RTCPeerConnection[];
    LivekitClient: typeof Livekit;
    plain: Livekit.Room;
  }
}

/** Spies on the media APIs: from now on, records what the page captures, connects and plays of other people. */
export const listenIn = (page: Page): Promise<void> =>
  page.evaluate(() => {
    Object.assign(window, { captured: [], ears: [], connections: [] });
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(settings?: RTCConfiguration) {
        super(settings);
        window.connections.push(this);
      }
    };
    const { getUserMedia } = MediaDevices.prototype;
    MediaDevices.prototype.getUserMedia = async function (wanted) {
      const stream = await getUserMedia.call(this, wanted);
      window.captured.push(...stream.getTracks());
      return stream;
    };
    const voices = new WeakSet<AudioNode>();
    const connect = AudioNode.prototype.connect as (to: AudioNode) => AudioNode;
    AudioNode.prototype.connect = function (this: AudioNode, to: AudioNode) {
      if (this instanceof MediaStreamAudioSourceNode) voices.add(to);
      if (voices.has(this) && to instanceof AudioDestinationNode) {
        window.ears.push(connect.call(this, new AnalyserNode(this.context, { fftSize: 32768 })) as AnalyserNode);
      }
      return connect.call(this, to);
    } as AudioNode['connect'];
  });

export async function openToCall(browser: Browser, who: Person): Promise<Page> {
  const page = await openAs(browser, who);
  await listenIn(page);
  return page;
}

/** How many voices reach the output, over a time in which each fake microphone beeps. */
const voicesHeard = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const heard = new Set<AnalyserNode>();
    const samples = new Float32Array(32768);
    for (let looks = 0; looks < 3; looks += 1) {
      if (looks) await new Promise((resolve) => setTimeout(resolve, 400));
      for (const ear of window.ears.filter(({ context }) => context.state === 'running')) {
        ear.getFloatTimeDomainData(samples);
        if (samples.some((sample) => sample > 0.005)) heard.add(ear);
      }
    }
    return heard.size;
  });

const PATIENT = { intervals: [0], timeout: 40_000 };

export const expectToHear = (page: Page, voices: number): Promise<void> =>
  expect.poll(() => voicesHeard(page), PATIENT).toBe(voices);

/** Waits until the video inside plays, one frame after another. */
export async function expectToMove(box: Locator): Promise<void> {
  const frame = () =>
    box.locator('video').evaluate((video: HTMLVideoElement) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 96, height: 54 });
      canvas.getContext('2d')!.drawImage(video, 0, 0, 96, 54);
      return canvas.toDataURL();
    });
  const frames = new Set<string>();
  await expect.poll(async () => frames.add(await frame()).size, { ...PATIENT, intervals: [200] }).toBeGreaterThan(2);
}

/** The kinds of the tracks that are still being captured. */
export const capturing = (page: Page): Promise<string[]> =>
  page.evaluate(() => window.captured.filter(({ readyState }) => readyState === 'live').map(({ kind }) => kind));

export const callScreen = (page: Page): Locator => page.getByRole('dialog', { name: 'Chamada', exact: true });

export const tile = (page: Page, who: Person): Locator =>
  callScreen(page).getByRole('button', { name: new RegExp(`^(. )?${nick(who)}`) });

export async function hangUp(page: Page): Promise<void> {
  await button(page, 'Sair da chamada').click();
  await expect(callScreen(page)).toBeHidden();
}

/**
 * Signs somebody new in, for whom a video call rings. For the demo's people, the ring would survive a reload and show
 * on the screens that follow.
 */
export async function beRung(page: Page): Promise<void> {
  const { origin } = new URL(page.url());
  const [caller, called] = await Promise.all([adult('duda', origin), adult('lia', origin)]);
  const { room_id } = await matrix(caller, 'POST', '/createRoom', { name: 'Trio', invite: [called.userId] });
  await matrix(called, 'POST', path`/join/${room_id}`);
  await page.evaluate((saved) => localStorage.setItem('bv.session', saved), JSON.stringify(called));
  await page.reload();
  await page.getByRole('tablist', { name: 'Abas do app' }).waitFor();
  await matrix(caller, 'PUT', path`/rooms/${room_id}/send/net.brevantis.call/1`, { action: 'start', video: true });
  await button(page, 'Atender com vídeo').waitFor();
}

/** Somebody in a call with the bare media client, which is `plain` in the page. It sends nothing by itself. */
export async function joinPlainly(page: Page, who: Person, roomId: string, session?: string): Promise<void> {
  await connectPlainly(page, who, (await apiOf(who).callToken(roomId, session)).token);
}

/** The same with a token, for a call or a live. */
export async function connectPlainly(page: Page, { baseUrl }: Person, token: string): Promise<void> {
  if (!page.url().startsWith(baseUrl)) {
    await page.goto(`${baseUrl}/_matrix/client/versions`);
    await page.addScriptTag({ path: 'node_modules/livekit-client/dist/livekit-client.umd.js' });
  }
  await page.evaluate((ticket) => {
    window.plain = new window.LivekitClient.Room();
    return window.plain.connect(location.origin.replace('http', 'ws'), ticket);
  }, token);
}
