import { execFileSync } from 'node:child_process';

/** Builds the browser app and tells its folder. */
export function buildPage(): string {
  const folder = 'dist/web';
  const env = { ...process.env, EXPO_OFFLINE: '1', CI: '1' };
  execFileSync('expo', ['export', '-p', 'web', '--output-dir', folder], { env, stdio: 'ignore' });
  return folder;
}
