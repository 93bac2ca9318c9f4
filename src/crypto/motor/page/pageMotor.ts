import { Bridge, type PageErrors, type PageOpener } from '../../../base/hiddenPage';
import { kept } from '../../../base/promises';
import { backupKey } from '../backupKey';
import { ErroDaCifra, Interrompido } from '../erro';
import type { LigacoesDaCifra, MotorDaCifra } from '../motor';
import { asking, erroDaCifra } from '../operations';
import { secretStorage } from '../secretStorage';
import type { EngineCall } from './engineWork';

type Page = Bridge<EngineCall>;

/** The Matrix library ignores a failure with these words, since it expects them of an engine that was stopped. */
const CLOSED = 'Attempt to use a moved value';

const ERRORS: PageErrors = {
  read: erroDaCifra.read,
  lost: (reason) => new Interrompido(reason),
  silent: (mensagem) => new ErroDaCifra('Cofre', { mensagem }),
};

/**
 * The browser's engine in a hidden page, for a phone, whose script engine has neither WebAssembly nor IndexedDB. Lazy:
 * the first call loads the page, and the first one after the page was lost loads it again.
 */
export function pageEngine(openPage: PageOpener): LigacoesDaCifra {
  let bridge: Page | undefined;
  let version = '';
  let motors = 0;

  function liveBridge(): Page {
    if (!bridge || bridge.ended) bridge = new Bridge(openPage, ERRORS);
    return bridge;
  }

  async function abrir(usuario: string, aparelho: string, pasta?: string, senha?: string): Promise<MotorDaCifra> {
    const motor = ++motors;
    const openOn = new Map<Page, Promise<Page>>();
    /** How the backup was switched on, to do so again in a new page: the store does not remember it. */
    let backup: unknown[] | undefined;
    let closed = false;

    function opened(): Promise<Page> {
      const page = liveBridge();
      return kept(openOn, page, async () => {
        version = String(await page.started);
        await page.ask({ motor, name: 'abrir', values: [usuario, aparelho, pasta ?? null, senha ?? null] });
        if (backup) await page.ask({ motor, name: 'ligarBackup', values: backup });
        return page;
      });
    }

    await opened();
    return {
      usuario: () => usuario,
      aparelho: () => aparelho,
      ...asking(async (name, values) => {
        if (closed) throw new ErroDaCifra('Cifra', { mensagem: CLOSED });
        closed = name === 'fechar';
        if (closed && (bridge!.ended || !openOn.has(bridge!))) return;
        const result = await (await opened()).ask({ motor, name, values });
        if (name === 'ligarBackup') backup = values;
        if (name === 'desligarBackup') backup = undefined;
        return result;
      }),
    };
  }

  return { MotorDaCifra: { abrir }, versaoDoMotor: () => version, ...backupKey, ...secretStorage };
}
