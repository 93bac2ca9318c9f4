import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chromium } from '@playwright/test';

const onPath = (...names: string[]) =>
  names.map((name) => spawnSync('which', [name], { encoding: 'utf8' }).stdout?.trim()).find(Boolean);

const run = (command: string, ...args: string[]) =>
  execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] });

/** Without one, Linux draws no emoji at all. */
const hasEmojiFont = () =>
  process.platform !== 'linux' || !!spawnSync('fc-list', [':lang=und-zsye'], { encoding: 'utf8' }).stdout;

const installed = () =>
  process.env.CHROMIUM ??
  onPath('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable') ??
  (existsSync(chromium.executablePath()) && chromium.executablePath());

/** Another run on this machine may install the same at the same moment, and apt doesn't wait for its own locks. */
const apt = (...args: string[]) => run('flock', '/usr/bin/apt-get', 'apt-get', '-qq', ...args);

/**
 * The browser for the journeys: `CHROMIUM`, one that is installed, Debian's, or the one that Playwright downloads. Where
 * Debian's packages can be installed, the font for the emoji that people put on photos comes as well, and `openssl`. So
 * call it before anything runs side by side: what is started afterwards finds the address in `CHROMIUM`.
 */
export function findChromium(): string {
  const missing = [
    ...(installed() ? [] : ['chromium']),
    ...(hasEmojiFont() ? [] : ['fontconfig', 'fonts-noto-color-emoji']),
    ...(onPath('openssl') ? [] : ['openssl']),
  ];
  if (missing.length && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    apt('update');
    apt('install', '-y', '-o', 'DPkg::Lock::Timeout=600', ...missing);
  }
  if (!installed()) run('npx', 'playwright', 'install', 'chromium');
  process.env.CHROMIUM = installed() || chromium.executablePath();
  return process.env.CHROMIUM;
}
