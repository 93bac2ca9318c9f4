import { type Logger, logger } from 'matrix-js-sdk/lib/logger';

const silent = () => {};

/** The Matrix library logs every step that it takes; only its errors are worth a line. */
export const matrixLogger: Logger = {
  trace: silent,
  debug: silent,
  info: silent,
  warn: silent,
  error: (...message) => console.error(...message),
  getChild: () => matrixLogger,
};
// Parts of the library know only the logger that they share.
Object.assign(logger, matrixLogger, { log: silent });
