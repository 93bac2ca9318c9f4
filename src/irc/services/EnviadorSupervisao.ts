import type { SupervisionLine } from '../../api/partnerNetworks';
import type { IrcClientState } from '../clientState';
import { isChannel } from '../partnerNetwork';
import { MAX_LINHAS_LOTE_SUPERVISAO, novasLinhasSupervisao } from '../supervision';

export const MAX_FILA_SUPERVISAO = 500;
export const INTERVALO_SUPERVISAO_MS = 5000;

type Upload = (batch: SupervisionLine[]) => Promise<unknown>;

/** Upload queue for a teenager's channel lines, which the guardian can read. Private talks never get here. */
export class EnviadorSupervisao {
  /** The last flush stopped at an upload that failed. */
  falhou = false;
  private fila: SupervisionLine[] = [];
  /** Cursor: the id of the last collected line, by connection. */
  private readonly ultimo = new WeakMap<object, number>();
  private enviando?: Promise<void>;
  private readonly enviar: Upload;
  private readonly onMuda?: () => void;

  constructor(enviar: Upload, onMuda?: () => void) {
    this.enviar = enviar;
    this.onMuda = onMuda;
  }

  /** Dormant: no screen tells how many lines wait. */
  get pendentes(): number {
    return this.fila.length;
  }

  coleta(session: object, redeId: string, state: IrcClientState): void {
    const { lote, ultimoId } = novasLinhasSupervisao(state, redeId, this.ultimo.get(session) ?? 0);
    this.ultimo.set(session, ultimoId);
    this.fila = [...this.fila, ...lote.filter(({ janela }) => isChannel(janela))].slice(-MAX_FILA_SUPERVISAO);
  }

  /** Uploads the queue, one flush at a time. Never rejects: what could not be sent waits for the next flush. */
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
      // Removed one by one, because a full queue may have dropped some of the batch meanwhile.
      const sent = new Set(batch);
      this.fila = this.fila.filter((line) => !sent.has(line));
    }
  }
}
