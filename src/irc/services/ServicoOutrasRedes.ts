import type { ProductApi } from '../../api/ProductApi';
import type { SupervisionLine } from '../../api/partnerNetworks';
import { ignore } from '../../base/ignore';
import { Followed } from '../../base/listeners';
import { queue } from '../../base/promises';
import { lockText } from '../../safety/familyEntry';
import { silenceText } from '../../safety/sanctions';
import { familyLockOf } from '../../safety/services/familyApi';
import type { ChatSession } from '../../session/ChatSession';
import { aceiteVale, acessoIrcExterno, NO_NETWORKS, sessaoSupervisionada } from '../access';
import { isActive, type PartnerNetwork } from '../partnerNetwork';
import { mesclaGuardadas } from '../savedChannels';
import {
  carregaAceite,
  carregaGuardadas,
  carregaLigado,
  gravaAceite,
  gravaGuardadas,
  gravaLigado,
} from './deviceStore';
import type { ProvedorIrcMovel } from './ProvedorIrcMovel';
import { criaTransporte, motivoIndisponivel, transporteDisponivel } from './transport';

export interface PartnerServiceState {
  /** This device can open sockets. */
  disponivel: boolean;
  /** The user's choice, as far as their age allows. */
  ligado: boolean;
  aceito: boolean;
  /** Why this account may not use the area. */
  bloqueio: string;
  redes: PartnerNetwork[];
  provedor: ProvedorIrcMovel | null;
  supervisionada: boolean;
}

interface PartnerAccess {
  ok: boolean;
  motivo: string;
  supervisionada: boolean;
}

/** A new object for every start. It is compared after each `await`, so that stale work for an earlier start stops. */
interface Account {
  session: ChatSession;
  api: ProductApi;
  access?: PartnerAccess;
}

/** Partner networks bypass our servers, so the app itself enforces a family's hours and the staff's sanctions. */
async function keptQuiet({ session, api }: Account): Promise<string> {
  const lock = familyLockOf(session).get();
  return lock ? lockText(lock) : silenceText(await api.myNotices(), session.serverNow());
}

const NOT_STARTED: PartnerServiceState = {
  disponivel: false,
  ligado: false,
  aceito: false,
  bloqueio: '',
  redes: [],
  provedor: null,
  supervisionada: false,
};

export const recursoDisponivel = transporteDisponivel;

/** Decides whether this account may talk on partner networks, and gives the chat session their rooms while it does. */
export class ServicoOutrasRedes extends Followed {
  estado = NOT_STARTED;
  private account?: Account;
  private stopBlocking?: () => void;
  /** Shutdown of the last provider. The next one waits for it, because both would want the same nick. */
  private ending?: Promise<void>;
  /** Providers that have merged the account's channels. A save from any other would overwrite them. */
  private readonly merged = new WeakSet<ProvedorIrcMovel>();
  private readonly saves = queue();

  /** What screens show: between two sign-ins, nothing of the one before. */
  readonly mostrado = (): PartnerServiceState => (this.account ? this.estado : NOT_STARTED);

  async inicia(session: ChatSession, api: ProductApi): Promise<void> {
    this.para();
    if (this.account?.session !== session) this.muda(NOT_STARTED);
    const account: Account = { session, api };
    this.account = account;
    if (!recursoDisponivel() || !api.ircRedesParceiras) return this.muda({ disponivel: false });
    const asked = await accessOf(api).catch(() => null);
    // Read last: the user may change both while a server is slow.
    const [isOn, consent] = await Promise.all([carregaLigado(), carregaAceite()]);
    if (this.account !== account) return;
    account.access = asked ?? { ok: false, motivo: NO_NETWORKS, supervisionada: false };
    const { ok, motivo, supervisionada } = account.access;
    this.muda({ disponivel: true, aceito: aceiteVale(consent), ligado: isOn && ok, bloqueio: motivo, supervisionada });
    if (this.estado.ligado && this.estado.aceito) await this.liga();
  }

  /** Retries a start that was refused or failed: a guardian may have been linked since, or the server be back. */
  async reavalia(): Promise<void> {
    const { bloqueio, ligado, aceito, provedor } = this.estado;
    if (!this.account?.access) return;
    if (bloqueio) await this.inicia(this.account.session, this.account.api);
    else if (ligado && aceito && !provedor) await this.liga();
  }

  /** Returns the refusal to show to the user; empty when all went well. */
  async ligar(): Promise<string> {
    const { account } = this;
    if (!this.estado.disponivel) return motivoIndisponivel() || 'Indisponível neste aparelho.';
    if (!account?.access?.ok) return this.estado.bloqueio;
    if (!this.estado.aceito) return 'Aceite as regras antes de ligar.';
    await gravaLigado(true);
    if (this.account !== account) return '';
    this.muda({ ligado: true });
    const refusal = await this.liga();
    if (this.account === account && this.estado.ligado) this.salva(true);
    return refusal;
  }

  async aceitaRegras(): Promise<void> {
    await gravaAceite();
    this.muda({ aceito: true });
  }

  async desligar(): Promise<void> {
    await gravaLigado(false);
    this.salva(false);
    this.muda({ ligado: false });
    await this.para();
  }

  /** Refreshes the numbers of people for the screens. The running provider keeps the networks that it was made with. */
  async atualizaContagens(): Promise<void> {
    const { account } = this;
    if (!account || !this.estado.provedor) return;
    const redes = await networksOf(account.api);
    if (redes && this.account === account && this.estado.provedor) this.muda({ redes });
  }

  async encerra(): Promise<void> {
    const ending = this.para();
    this.account = undefined;
    await ending;
  }

  private async liga(): Promise<string> {
    const { account } = this;
    if (!account) return '';
    const { session, api, access } = account;
    const isWanted = () => this.account === account && this.estado.ligado && !this.estado.provedor;
    const [redes, code] = await Promise.all([networksOf(api), connectingCode().catch(() => null)]);
    if (!isWanted()) return '';
    if (!redes || !code) {
      this.muda({ redes: [] });
      return NO_NETWORKS;
    }
    const [prefs, saved] = await Promise.all([
      api.ircParceirosPrefs?.().catch(() => null),
      carregaGuardadas(),
      this.ending,
    ]);
    if (!isWanted()) return '';

    const provedor = new code.ProvedorIrcMovel({
      redes,
      userId: session.userId,
      criaTransporte: () => criaTransporte(() => session.creds.accessToken),
      enviador: access?.supervisionada
        ? new code.EnviadorSupervisao((lines) => this.upload(account, lines))
        : undefined,
      guardadas: mesclaGuardadas(saved, prefs?.canais),
      aoGuardar: (channels) => {
        ignore(gravaGuardadas(channels));
        this.salva(true);
      },
      impedimento: () => keptQuiet(account),
      reportaPessoas: (...count) => api.ircPessoas?.(...count),
      // Server time, because the list of conversations sorts these rooms among the homeserver's.
      agora: () => session.serverNow(),
    });
    if (prefs) this.merged.add(provedor);
    this.muda({ redes, provedor });
    this.stopBlocking = followBlocked(session, provedor);
    session.setSalasExternas(provedor);
    provedor.inicia();
    return '';
  }

  /** A 403 may mean that the guardian's link has ended. The service restarts then, so that no talk goes on unread. */
  private async upload(account: Account, lines: SupervisionLine[]): Promise<void> {
    const { session, api } = account;
    await api.ircExternoEnviar(lines).catch(async (error) => {
      const hasEnded = error.status === 403 && !(await accessOf(api)).supervisionada;
      if (hasEnded && this.account === account) ignore(this.inicia(session, api));
      throw error;
    });
  }

  /** Removes the rooms at once. The promise resolves when the connections are closed. */
  private para(): Promise<void> | undefined {
    const { provedor } = this.estado;
    if (provedor) {
      this.stopBlocking?.();
      this.account?.session.setSalasExternas(null);
      this.muda({ provedor: null });
      this.ending = provedor.encerra();
    }
    return this.ending;
  }

  /** A save replaces all the account's channels, so they are read and merged before the first one. */
  private salva(ligada: boolean): void {
    const api = this.account?.api;
    const { provedor } = this.estado;
    if (!api?.ircParceirosSalvar) return;
    const channels = async () => {
      if (provedor && this.merged.has(provedor)) return provedor.canaisAbertos();
      const { canais = {} } = await api.ircParceirosPrefs();
      if (!provedor) return canais;
      provedor.junta(mesclaGuardadas([], canais));
      this.merged.add(provedor);
      return provedor.canaisAbertos();
    };
    ignore(this.saves(async () => api.ircParceirosSalvar({ ligada, canais: await channels() })));
  }

  private muda(changes: Partial<PartnerServiceState>): void {
    this.estado = { ...this.estado, ...changes };
    this.emit();
  }
}

export const servicoOutrasRedes = new ServicoOutrasRedes();

/** Code splitting: only those who switch the area on load the IRC client. */
async function connectingCode() {
  const [{ ProvedorIrcMovel }, { EnviadorSupervisao }] = await Promise.all([
    import('./ProvedorIrcMovel'),
    import('./EnviadorSupervisao'),
  ]);
  return { ProvedorIrcMovel, EnviadorSupervisao };
}

async function accessOf(api: ProductApi): Promise<PartnerAccess> {
  const band = (await api.myAge?.())?.band ?? 'unknown';
  const policy = band === '13-17' ? await api.ircExternoPolitica?.() : null;
  return { ...acessoIrcExterno(band, policy), supervisionada: sessaoSupervisionada(band, policy) };
}

const networksOf = (api: ProductApi): Promise<PartnerNetwork[] | null> =>
  api.ircRedesParceiras().then(
    (networks) => networks.filter(isActive),
    () => null,
  );

function followBlocked(session: ChatSession, provider: ProvedorIrcMovel): () => void {
  let known: string[] | undefined;
  const tell = () => {
    if (known === session.blockedUsers()) return;
    known = session.blockedUsers();
    provider.bloqueia(known);
  };
  tell();
  return session.subscribe(tell);
}
