import { execFileSync } from 'node:child_process';

/** Where the browser app is built to, and where the journeys find it. */
export const PAGE = process.env.PAGE ?? 'dist/web';

/** What it is built with: the servers of the page bring the GIFs and relay IRC, and no `.env` names other servers. */
export const PAGE_SETTINGS = { EXPO_PUBLIC_GIF_MIRROR: '/', EXPO_PUBLIC_IRC_RELAY: '/', EXPO_NO_DOTENV: '1' };

/** Builds the browser app and returns its folder. */
export function buildPage(...flags: string[]): string {
  const env = { ...process.env, ...PAGE_SETTINGS, EXPO_OFFLINE: '1', CI: '1' };
  execFileSync('expo', ['export', '-p', 'web', '--output-dir', PAGE, ...flags], {
    env,
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  return PAGE;
}
