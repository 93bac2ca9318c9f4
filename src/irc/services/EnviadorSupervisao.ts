import type { SupervisionLine } from '../../api/partnerNetworks';
import type { IrcClientState } from '../clientState';
import { isChannel } from '../partnerNetwork';
import { MAX_LINHAS_LOTE_SUPERVISAO, novasLinhasSupervisao } from '../supervision';

export const MAX_FILA_SUPERVISAO = 500;
export const INTERVALO_SUPERVISAO_MS = 5000;

type Upload = (batch: SupervisionLine[]) => Promise<unknown>;

/** Takes a teenager's channel lines to where the guardian reads them. Private talks never get here. */
export class EnviadorSupervisao {
  /** The last flush stopped at an upload that failed. */
  falhou = false;
  private fila: SupervisionLine[] = [];
  /** The last line that was collected, by connection. */
  private readonly ultimo = new WeakMap<object, number>();
  private enviando?: Promise<void>;
  private readonly enviar: Upload;
  private readonly onMuda?: () => void;

  constructor(enviar: Upload, onMuda?: () => void) {
    this.enviar = enviar;
    this.onMuda = onMuda;
  }

  get pendentes(): number {
    return this.fila.length;
  }

  coleta(session: object, redeId: string, state: IrcClientState): void {
    const { lote, ultimoId } = novasLinhasSupervisao(state, redeId, this.ultimo.get(session) ?? 0);
    this.ultimo.set(session, ultimoId);
    this.fila = [...this.fila, ...lote.filter(({ janela }) => isChannel(janela))].slice(-MAX_FILA_SUPERVISAO);
  }

  /** One flush at a time. It never fails: what could not go waits for the next. */
  descarrega(): Promise<void> {
    this.enviando ??= this.upload()
      .then(
        () => this.marca(false),
        () => this.marca(true),
      )
      .finally(() => {
        this.enviando = undefined;
      });
    return this.enviando;
  }

  marca(falhou: boolean): void {
    if (this.falhou === falhou) return;
    this.falhou = falhou;
    this.onMuda?.();
  }

  private async upload(): Promise<void> {
    while (this.fila.length) {
      const batch = this.fila.slice(0, MAX_LINHAS_LOTE_SUPERVISAO);
      await this.enviar(batch);
      // A full queue may have lost some of them meanwhile.
      const sent = new Set(batch);
      this.fila = this.fila.filter((line) => !sent.has(line));
    }
  }
}
