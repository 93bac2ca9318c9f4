import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chromium } from '@playwright/test';

const onPath = () =>
  ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
    .map((name) => spawnSync('which', [name], { encoding: 'utf8' }).stdout?.trim())
    .find(Boolean);

const run = (command: string, ...args: string[]) =>
  execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] });

/** The browser for the journeys: `CHROMIUM`, one that is installed, Debian's, or the one that Playwright downloads. */
export function findChromium(): string {
  const found =
    process.env.CHROMIUM ?? onPath() ?? (existsSync(chromium.executablePath()) && chromium.executablePath());
  if (found) return found;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'chromium');
    return onPath()!;
  }
  run('npx', 'playwright', 'install', 'chromium');
  return chromium.executablePath();
}
