import { record, text } from './json';

export const OFFLINE_ERROR = 'sem conexão com o servidor; tente de novo daqui a pouco';

export const isOffline = (error: unknown): boolean => {
  const { name, message } = record(error);
  return name === 'ConnectionError' || /fetch failed|failed to fetch|networkerror|load failed/i.test(text(message));
};

export const SIGNED_OUT = 'Esta sessão foi encerrada. Entre de novo.';
export const NOT_HERE = 'você não está mais aqui';
const SERVER_FAULT = 'o servidor falhou; tente de novo daqui a pouco';

/**
 * Everyday refusals by their code; the Matrix library's own have none. Where a code has many meanings, the English words
 * tell which: what the network itself refuses comes in Portuguese under the same codes.
 */
const REFUSALS: [code: string, words: RegExp | null, told: string][] = [
  ['M_TOO_LARGE', null, 'grande demais para o servidor'],
  ['M_UNKNOWN_TOKEN', null, SIGNED_OUT],
  ['M_LIMIT_EXCEEDED', /^$|too many|limit exceeded/i, 'muitas tentativas seguidas; espere um pouco'],
  ['M_BAD_STATE', /you are banned|cannot join user who was banned/i, 'você está bloqueado neste canal'],
  ['M_BAD_STATE', /not banned/i, 'essa pessoa não está bloqueada neste canal'],
  ['M_BAD_STATE', /banned/i, 'essa pessoa está bloqueada neste canal'],
  ['M_FORBIDDEN', /you are banned/i, 'você está bloqueado neste canal'],
  ['M_FORBIDDEN', /not invited/i, 'só entra quem for convidado'],
  ['M_FORBIDDEN', /not in room/i, NOT_HERE],
  ['M_FORBIDDEN', /target user is not in/i, 'essa pessoa não está aqui'],
  ['M_FORBIDDEN', /already in the room/i, 'essa pessoa já está aqui'],
  ['M_FORBIDDEN', /permission to post/i, 'você não tem voz ou cargo para isso aqui'],
  ['M_FORBIDDEN', /don't have permission|you cannot (kick|unban)/i, 'você não tem cargo para isso aqui'],
  ['M_UNKNOWN', /internal server error/i, SERVER_FAULT],
  ['', /server returned 5\d\d/i, SERVER_FAULT],
  ['', /does not support encryption/i, 'a criptografia não carregou neste aparelho'],
];

/** What to tell of a refusal: ours for the everyday ones, else the homeserver's words, else those of the error. */
export const refusalOf = (error: unknown, fallback: string): string => {
  if (isOffline(error)) return OFFLINE_ERROR;
  const { data, message } = record(error);
  const [errcode, said] = [text(record(data).errcode), text(record(data).error)];
  const words = errcode ? said : text(message);
  const known = REFUSALS.find(([code, fits]) => code === errcode && (!fits || fits.test(words)));
  return known?.[2] ?? (said || text(message) || fallback);
};
