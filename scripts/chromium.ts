import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chromium } from '@playwright/test';

const onPath = () =>
  ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
    .map((name) => spawnSync('which', [name], { encoding: 'utf8' }).stdout?.trim())
    .find(Boolean);

const run = (command: string, ...args: string[]) =>
  execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] });

/** Without one, Linux draws no emoji at all. */
const hasEmojiFont = () =>
  process.platform !== 'linux' || !!spawnSync('fc-list', [':lang=und-zsye'], { encoding: 'utf8' }).stdout;

const installed = () =>
  process.env.CHROMIUM ?? onPath() ?? (existsSync(chromium.executablePath()) && chromium.executablePath());

/**
 * The browser for the journeys: `CHROMIUM`, one that is installed, Debian's, or the one that Playwright downloads. Where
 * Debian's packages can be installed, the font for the emoji that people put on photos comes as well.
 */
export function findChromium(): string {
  const missing = [...(installed() ? [] : ['chromium']), ...(hasEmojiFont() ? [] : ['fonts-noto-color-emoji'])];
  if (missing.length && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'fontconfig', ...missing);
  }
  if (!installed()) run('npx', 'playwright', 'install', 'chromium');
  return installed() || chromium.executablePath();
}
