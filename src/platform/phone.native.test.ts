import { createHash } from 'node:crypto';
import { createElement } from 'react';
import { expect, it, vi } from 'vitest';
import { decryptAttachment, encryptAttachment } from '../crypto/attachments';
import { configurarCifra } from '../crypto/services/setup';
import { setupMidia } from '../media/services/setupMidia';
import { localMediaFromBytes } from '../session/messages/localMedia';
import { onAddress, openedWith, returnAddress, visit } from './deepLinks';
import { freshMediaStore } from './files/mediaStore';
import { openFile } from './files/openFile';
import { shareFile } from './files/shareFile';
import { scheduled, setChannel, show } from './notifications';
import { MediaPreview } from './photos/MediaPreview';
import { shareText } from './shareText';
import { cached } from './standIns/disk.testing';
import { tray } from './standIns/notifications.testing';
import { draw, settle, system } from './standIns/system.testing';
import { vibrate, vibrateAgain } from './vibrate';
import { FloatingView } from './views/FloatingView';
import { Shakeable, shake } from './views/Shakeable';
import { TapGuard } from './views/TapGuard';
import { Timeline } from './views/Timeline';

setupMidia();

it('hashes an encrypted file as every other client does', async () => {
  configurarCifra();
  const { data, info } = await encryptAttachment(new Uint8Array(300_000));
  // The stray 7 at each end makes `subarray(1, -1)` a view with an offset into a larger buffer.
  // Decryption that read the underlying buffer instead of the view would take in both 7s and fail.
  const whole = new Uint8Array([7, ...data, 7]);
  // A digest of 32 bytes is 44 characters in base64, the last of them one `=`. Without it, the 43
  // that remain are the unpadded form in `info`.
  expect(info.hashes.sha256).toBe(createHash('sha256').update(data).digest('base64').replace('=', ''));
  expect(await decryptAttachment(whole.subarray(1, -1), info)).toEqual(new Uint8Array(300_000));
});

it('shares a short text as it is, and a long one as a whole file that goes at the next start', async () => {
  expect(await shareText('Convite', 'vem')).toBe('shared');
  await shareFile('dados.json', '{}');
  await shareFile('dados.json', 'é'.repeat(100_001));
  // Even through `shareFile`, the short `{}` goes as text. The long one is counted in bytes: `é`
  // takes two in UTF-8, so 100,001 of them make 200,002.
  expect(system.asked).toEqual(['share vem', 'share {}', 'share dados.json 200002']);
  freshMediaStore();
  expect(cached()).toEqual([]);
});

it('offers a file to other apps only where none shows it', async () => {
  for (const [name, type] of [
    ['Ata de reunião.pdf', 'application/pdf'],
    ['rota.gpx', 'application/gpx+xml'],
  ] as const) {
    await openFile(await localMediaFromBytes(new Uint8Array(4), type, name), type, name);
  }
  // The PDF leaves no entry, because it was shown. The 4 is the size of the file in bytes.
  expect(system.asked).toEqual(['share rota.gpx 4']);
});

it('comes back from another page under the scheme that the build claims', async () => {
  const { default: config } = await import('../../app.config');
  expect(new URL(returnAddress()).protocol).toBe(`${config.scheme}:`);
  const heard = [await openedWith()];
  const stop = onAddress((address) => heard.push(address));
  await visit('https://entrar.test');
  system.emit('url', { url: returnAddress() });
  stop();
  system.emit('url', { url: 'tarde' });
  // `tarde` was sent after `stop()`, so it must not be heard. The leading null is from
  // `openedWith()`, as no address started the app.
  expect([system.asked, heard]).toEqual([['open https://entrar.test'], [null, returnAddress()]]);
});

it('reads back the time of an alarm, and keeps a silent channel silent', async () => {
  const channel = { id: 'quieto', name: 'Quieto', importance: 'DEFAULT', sound: false } as const;
  await setChannel(channel);
  // 4e12 milliseconds lie in the year 2096, so the alarm stays scheduled and `tray.shown` stays
  // empty.
  await show({ id: 'event:1', title: 'Pedal', body: '', data: {}, channel, at: 4e12 });
  expect(await scheduled()).toEqual([{ id: 'event:1', title: 'Pedal', at: 4e12 }]);
  expect([tray.shown.size, tray.channels.get('quieto')!.sound]).toEqual([0, null]);
});

it('vibrates once, or until it is told to stop', () => {
  vibrate([0, 80]);
  // `vibrateAgain` returns the function that ends it, which is called here at once.
  vibrateAgain([0, 600, 400])();
  expect(system.asked).toEqual(['vibrate 0,80', 'vibrate again 0,600,400', 'vibrate no more']);
});

it('takes the second tap of two from a button that the first one did not hit', async () => {
  const { root } = await draw(createElement(TapGuard, null, null));
  // The handlers are called directly, without a real touch. True from the capture handler means
  // that the guard keeps the tap and the button never gets it.
  const { onStartShouldSetResponderCapture: takes, onTouchCancel } = root.findByType('View' as never).props;
  const button = (textContent: string) => ({
    textContent,
    isConnected: true,
    contains(other: object) {
      return other === this;
    },
  });
  vi.useFakeTimers();
  const start = performance.now();
  // `ms` counts from `start`, not from the tap before, so the calls must go forward in time.
  // Timers that fall due on the way run before the tap is judged.
  const tap = (target: object, ms: number) => {
    vi.advanceTimersByTime(start + ms - performance.now());
    return takes({ target, nativeEvent: { pageX: 9, pageY: 9, timestamp: start + ms } });
  };
  const [follow, other] = [button('Seguir'), button('Apagar')];
  // Two taps on the same button both pass. The third hits another button 100 ms after the second,
  // and is taken.
  expect([tap(follow, 0), tap(follow, 100), tap(other, 200)]).toEqual([false, false, true]);
  follow.textContent = 'Seguindo';
  // A button whose text has changed counts as another one: the tap at 300 is taken, the one at 900
  // passes.
  expect([tap(follow, 300), tap(follow, 900)]).toEqual([true, false]);
  onTouchCancel();
  // Only 100 ms after the tap at 900, this one passes, because that touch was cancelled.
  expect(tap(other, 1000)).toBe(false);
  // On a slow phone, what takes the button's place comes late.
  setTimeout(() => Object.assign(other, { isConnected: false }), 3000);
  // The timer was set at 1000, so `other` leaves the page at 4000. The tap at 4100 is taken
  // although the last one was 3100 ms ago: the time since the change counts too. At 4500 it
  // passes.
  expect([tap(follow, 4100), tap(follow, 4350), tap(follow, 4500)]).toEqual([true, true, false]);
  setTimeout(() => Object.assign(follow, { isConnected: false }), 3000);
  // `follow` left at 7500, and 350 ms later the tap passes.
  expect(tap(other, 7850)).toBe(false);
  // The tests below wait in real time and would hang on a stopped clock.
  vi.useRealTimers();
});

it('lays a timeline out from its newest item, and goes there or to another when told', async () => {
  const inView = { current: [] as readonly { id: string }[] };
  const timeline = (follow?: string, goal?: string) =>
    createElement(Timeline<{ id: string }>, {
      label: 'Mensagens',
      items: [{ id: 'antiga' }, { id: 'nova' }],
      // Each item is drawn as an image with its id for an address, so the order of the rows can be
      // read from the images.
      draw: ({ id }) => createElement(MediaPreview, { uri: id, video: false }),
      textOf: ({ id }) => id,
      above: createElement(MediaPreview, { uri: 'acima', video: false }),
      follow,
      goal,
      inView,
    });
  const screen = await draw(timeline());
  const { inverted, onViewableItemsChanged } = screen.root.findByType('FlatList' as never).props;
  expect(inverted).toBe(true);
  // An inverted list reports its rows from the newest on; `inView` must hold them from the oldest
  // on.
  onViewableItemsChanged({ viewableItems: ['nova', 'antiga'].map((id) => ({ item: { id } })) });
  expect(inView.current.map(({ id }) => id)).toEqual(['antiga', 'nova']);
  const fromTheFoot = screen.root.findAllByType('Image' as never).map(({ props }) => props.source.uri);
  expect([fromTheFoot, system.asked]).toEqual([['nova', 'antiga', 'acima'], []]);
  await settle(() => screen.update(timeline('nova')));
  expect(system.asked).toEqual(['scroll to 0']);
  await settle(() => screen.update(timeline('nova', 'antiga')));
  // In the inverted list `nova` is row 0 and `antiga` row 1. The second scroll may come after the
  // update has settled, hence the poll.
  await expect.poll(() => system.asked).toEqual(['scroll to 0', 'scroll to row 1']);
});

it('shakes and fades, but not for who asks for less motion', async () => {
  const drift = (still: boolean) =>
    createElement(
      Shakeable,
      null,
      createElement(FloatingView, { tilt: 2, period: 900, fadeMs: 9, shown: false, still, style: {} } as never),
    );
  const screen = await draw(drift(true));
  const drawn = () => JSON.stringify(screen.toJSON());
  // Set after the first drawing, so the shake has to ask for the setting when it starts.
  system.lessMotion = true;
  await settle(() => shake([7], 9));
  // The view is `still`, so it keeps its full opacity although `shown` is false, and its tilt
  // stays at 2 degrees.
  expect(drawn()).toMatch(/"translateX":0.*"opacity":1.*"rotate":"2deg"/);

  system.lessMotion = false;
  await settle(() => screen.update(drift(false)));
  await settle(() => shake([7], 9));
  expect(drawn()).toMatch(/"translateX":7.*"opacity":0/);
});
