/*
 * Runs `pageEngine` against pages that live in the test process: each opened page is a plain
 * object whose `INBOX` function serves a real WebAssembly engine, with the IndexedDB that
 * `fake-indexeddb` supplies. Calls therefore pass through the same script text and encoded answers
 * as on a phone. The tests hold on to the events of each page, so they can end one or send
 * messages in its name and then look at how many pages were opened and closed. The last test uses
 * silent pages and fake timers instead.
 */
import 'fake-indexeddb/auto';
import { expect, it, onTestFinished, vi } from 'vitest';
import { encode, INBOX, PATIENCE_SECONDS, type PageEvents, STARTED, serve } from '../../../base/hiddenPage';
import { backupKey } from '../backupKey';
import { ErroDaCifra } from '../erro';
import { wasmEngine } from '../wasmMotor';
import { engineWork } from './engineWork';
import { pageEngine } from './pageMotor';

const SALA = '!sala:localhost';
/**
 * Each call of `opened` takes the next store name, so no test sees another's keys, while a page
 * loaded again within one test finds the same store.
 */
let stores = 0;

/** An engine whose pages run in this process. */
async function opened() {
  const pages: (PageEvents & { closed?: boolean })[] = [];
  const engine = pageEngine((events) => {
    const page: (typeof pages)[number] = { ...events };
    pages.push(page);
    const window = { [INBOX]: serve(engineWork(wasmEngine()), events.onMessage) };
    return { run: (script) => new Function('window', script)(window), close: () => (page.closed = true) };
  });
  return { pages, motor: await engine.MotorDaCifra.abrir('@ana:localhost', 'A', `cofre${++stores}`, 'senha') };
}

it('carries big integers, absent values and failures', async () => {
  const { motor } = await opened();
  expect(await motor.cifraDaSala(SALA)).toBeUndefined();
  const cifra = { algoritmo: 'm.megolm.v1.aes-sha2', soAparelhosConfiaveis: false, rotacaoMensagens: 50n };
  await motor.definirCifraDaSala(SALA, { ...cifra, rotacaoMs: undefined });
  expect(await motor.cifraDaSala(SALA)).toStrictEqual({ ...cifra, rotacaoMs: undefined });
  expect(await motor.contagemDeChaves()).toEqual({ total: 0n, noBackup: 0n });
  // The quote and bracket would end the script's string early if the values were put into it
  // unescaped.
  const failure = await motor.acompanharUsuarios(['");ninguém']).catch((error) => error);
  expect(ErroDaCifra.is(failure, 'Identificador') && failure.message).toContain('");ninguém');
});

it.each<[string, (page: PageEvents) => void]>([
  ['is ended', (page) => page.onGone()],
  ['loads anew', (page) => serve(engineWork(Promise.reject()), page.onMessage)],
])('fails what is under way when the page %s, and goes on in one new page', async (_, lose) => {
  const { motor, pages } = await opened();
  const keys = await motor.chavesDoAparelho();
  // Both calls start before the page is lost. A failure of the right class turns into `true`,
  // whereas a success would leave its result here and fail the comparison.
  const underWay = [motor.pedidosDeSaida(), motor.contagemDeChaves()].map((call) => call.catch(ErroDaCifra.is));
  lose(pages[0]!);
  expect(await Promise.all(underWay)).toEqual([true, true]);
  // Two calls at once must share the one new page, and equal keys show that it opened the same
  // store.
  expect(await Promise.all([motor.chavesDoAparelho(), motor.chavesDoAparelho()])).toEqual([keys, keys]);
  expect(pages.map(({ closed }) => closed)).toEqual([true, undefined]);
});

it('has the backup on or off in a new page as it was in the last', async () => {
  const { motor, pages } = await opened();
  await motor.ligarBackup(backupKey.chavePublicaDoBackup(backupKey.chaveDeBackupNova()), '1');
  pages[0]!.onGone();
  expect(await motor.backupLigado()).toBe(true);
  await motor.desligarBackup();
  pages[1]!.onGone();
  expect(await motor.backupLigado()).toBe(false);
});

it('loads no page to close an engine, nor for a closed one', async () => {
  const { motor, pages } = await opened();
  pages[0]!.onGone();
  await motor.fechar();
  await expect(motor.pedidosDeSaida()).rejects.toThrow(ErroDaCifra);
  expect(pages).toHaveLength(1);
});

it.each([
  ['never starts', false],
  ['starts late and then never answers', true],
])('gives up on a page that %s', async (_, starts) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const close = vi.fn();
  const late = (PATIENCE_SECONDS - 1) * 1000;
  const { MotorDaCifra } = pageEngine(({ onMessage }) => {
    if (starts) setTimeout(() => onMessage(encode({ id: STARTED })), late);
    return { run() {}, close };
  });
  const opening = MotorDaCifra.abrir('@ana:localhost', 'A').catch((error) => ErroDaCifra.is(error, 'Cofre'));
  // In the second case the start message comes at `late`, so after `2 * late` the page has again
  // been silent for one second less than the limit. A clock counted from the opening would have
  // run out by then.
  await vi.advanceTimersByTimeAsync(starts ? 2 * late : late);
  expect(close).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await opening).toBe(true);
  expect(close).toHaveBeenCalledOnce();
});
