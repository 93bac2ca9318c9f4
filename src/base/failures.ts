import { number, own, record, text } from './json';

export const OFFLINE_ERROR = 'sem conexão com o servidor; tente de novo daqui a pouco';

const NETWORK_NAMES = ['ConnectionError', 'SyntaxError', 'AbortError', 'AsyncRequireError'];
const NETWORK_WORDS =
  /fetch failed|failed to fetch|network ?error|network request failed|load failed|did not finish registering/i;

/**
 * A network error, a timeout, a file of the app that didn't load, or an HTML page in place of JSON or code, as a proxy or
 * a captive portal sends it.
 */
export const isNetworkError = (error: unknown): boolean => {
  const { name, message } = record(error);
  return NETWORK_NAMES.includes(text(name)) || NETWORK_WORDS.test(text(message));
};

/** Errors of the homeserver have it under another name than the product API's. */
const statusOf = (error: unknown): number => {
  const { httpStatus, status } = record(error);
  return number(httpStatus ?? status);
};

/** An error response that another try would not change. A homeserver's has an errcode, else a proxy gave it. */
export const isRefusal = (error: unknown): boolean => {
  const { httpStatus, errcode } = record(error);
  const status = statusOf(error);
  return status >= 400 && status < 500 && status !== 429 && (httpStatus === undefined || !!errcode);
};

/** For `catch`: a refusal counts as an answer. */
export const unlessRefused = (error: unknown): undefined => {
  if (!isRefusal(error)) throw error;
};

export const SIGNED_OUT = 'Esta sessão foi encerrada. Entre de novo.';
export const NOT_HERE = 'você não está mais aqui';
const TOO_LARGE = 'grande demais para o servidor';
const TOO_MANY = 'muitas tentativas seguidas; espere um pouco';
const SERVER_FAULT = 'o servidor falhou; tente de novo daqui a pouco';

/** Common errors by errcode and the homeserver's English message. Errors of the Matrix library have no errcode. */
const REFUSALS: [code: string, words: RegExp, told: string][] = [
  ['M_BAD_STATE', /you are banned|cannot join user who was banned/i, 'você está bloqueado neste canal'],
  ['M_BAD_STATE', /not banned/i, 'essa pessoa não está bloqueada neste canal'],
  ['M_BAD_STATE', /banned/i, 'essa pessoa está bloqueada neste canal'],
  ['M_FORBIDDEN', /you are banned/i, 'você está bloqueado neste canal'],
  ['M_FORBIDDEN', /not invited/i, 'só entra quem for convidado'],
  ['M_FORBIDDEN', /not in room/i, NOT_HERE],
  ['M_FORBIDDEN', /target user is not in/i, 'essa pessoa não está aqui'],
  ['M_FORBIDDEN', /already in the room/i, 'essa pessoa já está aqui'],
  ['M_FORBIDDEN', /permission to post|not allowed to send event/i, 'você não tem voz ou cargo para isso aqui'],
  ['M_FORBIDDEN', /don't have permission|you cannot (kick|unban)/i, 'você não tem cargo para isso aqui'],
  ['', /does not support encryption/i, 'a criptografia não carregou neste aparelho'],
];

/** What an errcode means by itself: each make of homeserver has messages of its own. */
const MEANINGS = {
  M_FORBIDDEN: 'você não tem permissão para isso',
  M_NOT_FOUND: 'isso não existe ou não existe mais',
  M_ROOM_IN_USE: 'esse nome já tem dono',
  M_TOO_LARGE: TOO_LARGE,
  M_LIMIT_EXCEEDED: TOO_MANY,
  M_UNKNOWN_TOKEN: SIGNED_OUT,
};

const meaningOf = (status: number): string => {
  if (status === 413) return TOO_LARGE;
  if (status === 429) return TOO_MANY;
  return status >= 500 ? SERVER_FAULT : '';
};

/**
 * Common English words that Portuguese doesn't have. A message with one was written for developers: the network's own
 * errors, which are for people, are in Portuguese.
 */
const ENGLISH =
  /\b(the|is|are|was|not|to|of|you|your|with|this|must|cannot|could|too|many|already|found|invalid|unknown|unrecogni[sz]ed|missing|failed|unable|such|room|event|request|server|response|body|timeout|aborted|forbidden|unauthorized|unavailable|gateway|exceeded|denied|expired|error|bad|conflict)\b/i;

const isForPeople = (words: string): boolean => !!words && (/[à-ü]/i.test(words) || !ENGLISH.test(words));

/**
 * The error message for the user: the product API's as it is; for a homeserver's error our own, else its words if they
 * are written for people, else what the errcode or HTTP status means, else `fallback`.
 */
export const refusalOf = (error: unknown, fallback = ''): string => {
  const { data, message, status, code } = record(error);
  // The media library's errors have a status too, beside a numeric code.
  if (typeof status === 'number' && typeof code !== 'number') return text(message) || fallback;
  if (isNetworkError(error)) return OFFLINE_ERROR;
  const [errcode, said] = [text(record(data).errcode), text(record(data).error)];
  const words = said || (errcode ? '' : text(message));
  const known = REFUSALS.find(([code, fits]) => code === errcode && fits.test(words));
  if (known) return known[2];
  if (isForPeople(words)) return words;
  return own(MEANINGS, errcode) ?? (meaningOf(statusOf(error)) || fallback);
};

/** An error message without its "tente de novo", for use beside a retry button. */
export const besideRetry = (failure: string): string => failure.replace(/[;.] tente de novo[^.]*\.?$/i, '');
