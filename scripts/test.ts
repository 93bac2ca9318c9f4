/*
 * Runs the project's checks one after another, from types and lint to bundles and browser
 * journeys. Each goes through `step`, which adds to two shared counters, so a failed check doesn't
 * keep the later ones from running. The test runners leave JSON reports in a temporary folder,
 * from which their counts are read, and the total of failures decides the exit code.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE, PAGE_SETTINGS } from './buildPage';
import { findChromium } from './chromium';

const results = mkdtempSync(join(tmpdir(), 'vorla-test-'));
const offline = { EXPO_OFFLINE: '1', CI: '1', EXPO_NO_TELEMETRY: '1' };
let passed = 0;
let failed = 0;

interface Outcome {
  passed: number;
  failed: number;
}

/** Runs one step; without a `count` the step itself is the one thing that passes or fails. */
function step(title: string, command: string, env: Record<string, string> = {}, count?: () => Outcome): void {
  console.info(`\n▸ ${title}`);
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit', env: { ...process.env, ...env } });
  // A command that failed without a `count` and a report that can't be read both end here, as one
  // failure.
  const outcome = (status === 0 || count ? safely(count) : null) ?? { passed: 0, failed: 1 };
  passed += outcome.passed;
  // A runner may exit with an error though its report names no failed test: that still adds one
  // failure.
  failed += outcome.failed || (status ? 1 : 0);
}

function safely(count: () => Outcome = () => ({ passed: 1, failed: 0 })): Outcome | null {
  try {
    return count();
  } catch {
    return null;
  }
}

const report = (name: string) => JSON.parse(readFileSync(join(results, name), 'utf8'));

function vitest(title: string, options = '', env: Record<string, string> = {}): void {
  const file = `${title.replaceAll(/\W/g, '-')}.json`;
  step(title, `vitest run ${options} --reporter=dot --reporter=json --outputFile.json=${results}/${file}`, env, () => {
    const { numPassedTests, numFailedTests } = report(file);
    return { passed: numPassedTests, failed: numFailedTests };
  });
}

findChromium();
step('types', 'tsc');
step('lint', 'biome ci --reporter=summary');
vitest('unit and session tests');
step('browser bundle', `expo export -p web --output-dir ${PAGE}`, { ...offline, ...PAGE_SETTINGS });
step('Android bundle', 'expo export -p android --output-dir dist/android', offline);
// Gets the folder that the Android export has just filled, so it has to come after that step.
vitest('hidden pages of a phone', '--project phone', { ANDROID_EXPORT: 'dist/android' });
step('Android project', 'expo prebuild -p android --no-install --no-clean', offline);
step('browser journeys', 'playwright test', { PLAYWRIGHT_JSON_OUTPUT_FILE: `${results}/journeys.json` }, () => {
  // A flaky test failed first and passed when it was tried again.
  const { expected, unexpected, flaky } = report('journeys.json').stats;
  return { passed: expected + flaky, failed: unexpected };
});

rmSync(results, { recursive: true });
console.info(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
