import { browser } from './browser';
import { encryption } from './crypto';
import { firstSync } from './firstSync';
import { reading } from './reading';

// Sessions tell that Node has no place for their keys.
console.warn = () => {};
const figures: Record<string, number> = {};
for (const measure of [firstSync, reading, encryption, browser]) Object.assign(figures, await measure());

if (process.argv.includes('--json')) {
  console.info(JSON.stringify(figures));
} else {
  for (const [name, value] of Object.entries(figures)) console.info(`${name}: ${value.toPrecision(3)}`);
}
process.exit();
