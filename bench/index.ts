import { browser } from './browser';
import { channels } from './channels';
import { encryption } from './crypto';
import { feed } from './feed';
import { firstSync } from './firstSync';
import { forum } from './forum';
import { partners } from './partners';
import { photo } from './photo';
import { reading } from './reading';

// Sessions tell that Node has no place for their keys.
console.warn = () => {};
const MEASURES = { firstSync, reading, encryption, browser, photo, channels, forum, feed, partners };

/** Those that the command names, else all. */
const named = Object.entries(MEASURES).filter(([name]) => process.argv.includes(name));
const figures: Record<string, number> = {};
for (const [, measure] of named.length ? named : Object.entries(MEASURES)) Object.assign(figures, await measure());

if (process.argv.includes('--json')) {
  console.info(JSON.stringify(figures));
} else {
  for (const [name, value] of Object.entries(figures)) console.info(`${name}: ${value.toPrecision(3)}`);
}
process.exit();
