import { record, text } from './json';

export const OFFLINE_ERROR = 'sem conexão com o servidor; tente de novo daqui a pouco';

export const isOffline = (error: unknown): boolean => {
  const { name, message } = record(error);
  return name === 'ConnectionError' || /fetch failed|failed to fetch|networkerror|load failed/i.test(text(message));
};

/** The homeserver's own words for a refusal, else those of the error. */
export const refusalOf = (error: unknown, fallback: string): string => {
  const { data, message } = record(error);
  return isOffline(error) ? OFFLINE_ERROR : text(record(data).error) || text(message) || fallback;
};
