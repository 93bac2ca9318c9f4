// Plain JavaScript without dependencies: it runs on whatever Node the machine has, before anything is installed.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';

if (Number(process.versions.node.split('.')[0]) < 20) {
  console.error(`Vorla needs Node 20 or newer; this is ${process.version}.`);
  process.exit(1);
}
const installed = 'node_modules/.package-lock.json';
const changed = () => statSync('package-lock.json').mtimeMs > statSync(installed).mtimeMs;
if (!existsSync(installed) || changed()) {
  const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: 'inherit',
    shell: true,
  });
  process.exit(npm.status ?? 1);
}
