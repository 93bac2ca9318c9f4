import { appendFileSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE } from '../scripts/buildPage';
import { startServers } from '../server/start';

/**
 * One address serves the exported app and everything that it asks; the journeys find it in `APP`. What would go out by
 * e-mail or phone is in the file that `SENT` names.
 */
export default async function servers(): Promise<() => Promise<void>> {
  const sent = join(mkdtempSync(join(tmpdir(), 'vorla-sent-')), 'codes');
  const running = await startServers({ page: PAGE, log: (line) => appendFileSync(sent, `${line}\n`) });
  Object.assign(process.env, { APP: running.url, SENT: sent });
  return running.stop;
}
