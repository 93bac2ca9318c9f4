import type * as native from './identification';

/** The service's client is a part of phone builds. */
export const identification: typeof native.identification = null;

export const reportTimes: typeof native.reportTimes = { read: async () => ({}), write: async () => {} };
