import { type Crossed, listOf, optional, plain, recordOf, tag } from './boundary';
import { enumeration, type OneOf } from './enumeration';

export const text = plain<string>();
export const flag = plain<boolean>();
const count = plain<bigint>();

/** Which devices get a room key. */
export const EstrategiaDeEnvio = enumeration('TodosOsAparelhos', 'ErroSeUsuarioVerificadoTemProblema', 'PorIdentidade');
export type EstrategiaDeEnvio = OneOf<typeof EstrategiaDeEnvio>;

/** What became of a to-device event. */
export const TipoDoEventoParaAparelho = enumeration('Decrypted', 'UnableToDecrypt', 'PlainText', 'Invalid');
export type TipoDoEventoParaAparelho = OneOf<typeof TipoDoEventoParaAparelho>;

/** The endpoint that a request goes to. */
export const TipoDePedido = enumeration(
  'KeysUpload',
  'KeysQuery',
  'KeysClaim',
  'ToDevice',
  'SignatureUpload',
  'RoomMessage',
  'KeysBackup',
);
export type TipoDePedido = OneOf<typeof TipoDePedido>;

/** Why a room event can't be decrypted. */
export const CodigoDaFalha = enumeration(
  'MissingRoomKey',
  'UnknownMessageIndex',
  'MismatchedIdentityKeys',
  'UnknownSenderDevice',
  'UnsignedSenderDevice',
  'SenderIdentityVerificationViolation',
  'UnableToDecrypt',
  'MismatchedSender',
);
export type CodigoDaFalha = OneOf<typeof CodigoDaFalha>;

/** How far the sender of a room event must be trusted. */
export const ExigenciaDeConfianca = enumeration('Nenhuma', 'AssinadoOuLegado', 'Assinado');
export type ExigenciaDeConfianca = OneOf<typeof ExigenciaDeConfianca>;

/** The names of what the Matrix library has as numeric enumerations, in its order. */
export const ALGORITMOS = ['m.olm.v1.curve25519-aes-sha2', 'm.megolm.v1.aes-sha2', 'desconhecido'] as const;
export const VISIBILIDADES = ['invited', 'joined', 'shared', 'world_readable'] as const;

export const codigoDaFalha = tag(CodigoDaFalha);
export const tipoDePedido = tag(TipoDePedido);
export const exigenciaDeConfianca = tag(ExigenciaDeConfianca);

/** The device's own identity keys. */
export const chavesDoAparelho = recordOf({ curve25519: text, ed25519: text });
export type ChavesDoAparelho = Crossed<typeof chavesDoAparelho>;

const chaveDeSalaRecebida = recordOf({ algoritmo: text, sala: text, chaveDoRemetente: text, sessao: text });
export type ChaveDeSalaRecebida = Crossed<typeof chaveDeSalaRecebida>;

/** The key that reads the backup, and the backup's version. */
export const chavesDoBackup = recordOf({ chave: optional(text), versao: optional(text) });
export type ChavesDoBackup = Crossed<typeof chavesDoBackup>;

/** How a room is encrypted. The limits for key rotation are absent where the room's state gives none. */
export const cifraDaSala = recordOf({
  algoritmo: text,
  soAparelhosConfiaveis: flag,
  rotacaoMs: optional(count),
  rotacaoMensagens: optional(count),
});
export type CifraDaSala = Crossed<typeof cifraDaSala>;

/** How one room key is shared, and when it is rotated. */
export const configDaSala = recordOf({
  rotacaoMs: count,
  rotacaoMensagens: count,
  /** "invited", "joined", "shared" or "world_readable" */
  visibilidadeDoHistorico: text,
  estrategia: tag(EstrategiaDeEnvio),
});
export type ConfigDaSala = Crossed<typeof configDaSala>;

/** Room keys, and how many of them are in the backup. */
export const contagemDeChaves = recordOf({ total: count, noBackup: count });
export type ContagemDeChaves = Crossed<typeof contagemDeChaves>;

/** The private cross-signing keys that the engine holds. */
export const estadoDaAssinaturaCruzada = recordOf({
  temChaveMestra: flag,
  temChavePropria: flag,
  temChaveDeUsuarios: flag,
});
export type EstadoDaAssinaturaCruzada = Crossed<typeof estadoDaAssinaturaCruzada>;

export const eventoDeSalaDecifrado = recordOf({
  /** JSON text */
  evento: text,
  remetente: text,
  aparelhoDoRemetente: optional(text),
  chaveCurve25519DoRemetente: optional(text),
  chaveEd25519Reivindicada: optional(text),
  /** Who forwarded the room key, when it did not come from the sender. */
  encaminhadoPor: optional(text),
  verificado: flag,
});
export type EventoDeSalaDecifrado = Crossed<typeof eventoDeSalaDecifrado>;

const eventoParaAparelho = recordOf({
  tipo: tag(TipoDoEventoParaAparelho),
  /** JSON text: the decrypted event, or the event as it came. */
  evento: text,
  remetente: optional(text),
  aparelhoDoRemetente: optional(text),
  chaveCurve25519DoRemetente: optional(text),
  remetenteVerificado: flag,
});
export type EventoParaAparelho = Crossed<typeof eventoParaAparelho>;

/** What one sync brought: its to-device events in their order, and the room keys among them. */
export const mudancasDaSincronizacao = recordOf({
  eventos: listOf(eventoParaAparelho),
  chavesDeSala: listOf(chaveDeSalaRecebida),
});
export type MudancasDaSincronizacao = Crossed<typeof mudancasDaSincronizacao>;

/** A request that the engine wants sent to the homeserver. */
export const pedidoDeSaida = recordOf({
  id: text,
  tipo: tipoDePedido,
  /** JSON text */
  corpo: text,
  tipoDoEvento: optional(text),
  idDaTransacao: optional(text),
  sala: optional(text),
  versao: optional(text),
});
export type PedidoDeSaida = Crossed<typeof pedidoDeSaida>;

export const resultadoDaImportacao = recordOf({ importadas: count, total: count });
export type ResultadoDaImportacao = Crossed<typeof resultadoDaImportacao>;

/** `descricao` is the key's account data, as JSON text. */
export const chaveDeRecuperacaoNova = recordOf({ chaveDeRecuperacao: text, idDaChave: text, descricao: text });
export type ChaveDeRecuperacaoNova = Crossed<typeof chaveDeRecuperacaoNova>;
