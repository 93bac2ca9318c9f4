import { execFileSync } from 'node:child_process';

/** Where the browser app is built to, and where the journeys find it. */
export const PAGE = process.env.PAGE ?? 'dist/web';

/** Builds the browser app and tells its folder. */
export function buildPage(): string {
  const env = { ...process.env, EXPO_OFFLINE: '1', CI: '1' };
  execFileSync('expo', ['export', '-p', 'web', '--output-dir', PAGE], { env, stdio: 'ignore' });
  return PAGE;
}
