import type {
  ChaveDeRecuperacaoNova,
  ChavesDoAparelho,
  ChavesDoBackup,
  CifraDaSala,
  ConfigDaSala,
  ContagemDeChaves,
  EstadoDaAssinaturaCruzada,
  EventoDeSalaDecifrado,
  ExigenciaDeConfianca,
  MudancasDaSincronizacao,
  PedidoDeSaida,
  ResultadoDaImportacao,
  TipoDePedido,
} from './records';

/**
 * The encryption engine of one account on one device. Events, requests and answers pass as JSON text; what fails, fails
 * with `ErroDaCifra`.
 */
export interface MotorDaCifra {
  usuario(): string;
  aparelho(): string;
  chavesDoAparelho(): Promise<ChavesDoAparelho>;
  /** Callers don't await it: the same store may be opened again at once. */
  fechar(): Promise<void>;

  /** `reservasLivres` names the algorithms of unused fallback keys; absent when the server does not tell. */
  receberSincronizacao(
    eventos: string,
    mudaram: string[],
    sairam: string[],
    contagens: string,
    reservasLivres: string[] | undefined,
  ): Promise<MudancasDaSincronizacao>;
  /** A request comes back on every call until it is marked as sent. */
  pedidosDeSaida(): Promise<PedidoDeSaida[]>;
  marcarPedidoEnviado(id: string, tipo: TipoDePedido, resposta: string): Promise<void>;
  acompanharUsuarios(usuarios: string[]): Promise<void>;
  sessoesQueFaltam(usuarios: string[]): Promise<PedidoDeSaida | undefined>;

  compartilharChaveDaSala(sala: string, usuarios: string[], config: ConfigDaSala): Promise<PedidoDeSaida[]>;
  cifrarEventoDaSala(sala: string, tipo: string, conteudo: string): Promise<string>;
  decifrarEventoDaSala(evento: string, sala: string, exigencia: ExigenciaDeConfianca): Promise<EventoDeSalaDecifrado>;
  /** Whether there was a session to discard. */
  invalidarSessaoDaSala(sala: string): Promise<boolean>;
  cifraDaSala(sala: string): Promise<CifraDaSala | undefined>;
  definirCifraDaSala(sala: string, cifra: CifraDaSala): Promise<void>;
  estadoDaAssinaturaCruzada(): Promise<EstadoDaAssinaturaCruzada>;

  ligarBackup(chavePublica: string, versao: string): Promise<void>;
  desligarBackup(): Promise<void>;
  backupLigado(): Promise<boolean>;
  /** The next batch of room keys to back up; absent when there are none or the backup is off. */
  pedidoDeBackup(): Promise<PedidoDeSaida | undefined>;
  contagemDeChaves(): Promise<ContagemDeChaves>;
  guardarChaveDoBackup(chave: string, versao: string): Promise<void>;
  chavesDoBackup(): Promise<ChavesDoBackup>;
  /** `sessoes` holds room id to session id to session; `versao` is empty when the caller has none. */
  importarChavesDoBackup(sessoes: string, versao: string): Promise<ResultadoDaImportacao>;
}

export interface ChaveDoBackup {
  chaveDeBackupNova(): string;
  chavePublicaDoBackup(chave: string): string;
  decifrarSessaoDoBackup(chave: string, efemera: string, mac: string, cifrado: string): string;
}

/**
 * Secrets under a recovery key. `descricao` and `conteudo` are account data as JSON text: of the key, and of the secret
 * `nome`. The app leaves secrets to the Matrix library, and calls none of these.
 */
export interface SegredosDaConta {
  chaveDeRecuperacaoNova(): ChaveDeRecuperacaoNova;
  conferirChaveDeRecuperacao(chave: string, idDaChave: string, descricao: string): boolean;
  abrirSegredo(chave: string, idDaChave: string, descricao: string, nome: string, conteudo: string): string;
  /** Gives the `conteudo`. */
  guardarSegredo(chave: string, idDaChave: string, descricao: string, nome: string, segredo: string): string;
}

/** What an engine offers: the phone's native one, the browser's, or the browser's in a hidden page of the phone. */
export interface LigacoesDaCifra extends ChaveDoBackup, SegredosDaConta {
  MotorDaCifra: {
    /** Opens the store in that folder, or makes it. */
    abrir(usuario: string, aparelho: string, pasta?: string, senha?: string): Promise<MotorDaCifra>;
  };
  versaoDoMotor(): string;
}
