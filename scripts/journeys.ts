/*
 * Builds the page first, then runs Playwright's tests on it.
 */
import { spawnSync } from 'node:child_process';
import { buildPage } from './buildPage';

buildPage();
const { status } = spawnSync('playwright', ['test', ...process.argv.slice(2)], { stdio: 'inherit' });
process.exitCode = status ?? 1;
