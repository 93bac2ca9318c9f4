/*
 * Runs the benchmarks one after another, prints their figures and ends with a status that tells
 * whether all limits held. Names on the command line choose among the keys of `MEASURES`; with
 * `--json` the figures come out together at the end instead of after each benchmark.
 */
import { browser } from './browser';
import { channels } from './channels';
import { encryption } from './crypto';
import { feed } from './feed';
import type { Figure } from './figure';
import { firstSync } from './firstSync';
import { forum } from './forum';
import { loading } from './loading';
import { longTalk } from './longTalk';
import { opening } from './opening';
import { partners } from './partners';
import { photo } from './photo';
import { reading } from './reading';
import { received } from './received';
import { reload } from './reload';
import { rest } from './rest';
import { rounds } from './rounds';
import { wall } from './wall';

// Silences the sessions, which warn that Node has no storage for their encryption keys.
console.warn = () => {};
const MEASURES = {
  firstSync,
  reading,
  encryption,
  photo,
  partners,
  loading,
  opening,
  reload,
  browser,
  channels,
  forum,
  feed,
  rest,
  rounds,
  longTalk,
  wall,
  received,
};

/** NaN fails every limit, and fails without one too. */
const holds = ([, value, limit = Number.POSITIVE_INFINITY]: Figure): boolean => value <= limit;

/**
 * The verdict uses the exact value but the text three digits, so 1.1504 under a limit of 1.15
 * prints as 1.15 and still says MISSED.
 */
function line(figure: Figure): string {
  const [name, value, limit] = figure;
  const verdict = limit === undefined ? '' : ` (at most ${limit})${holds(figure) ? '' : ' MISSED'}`;
  return `${name}: ${Number(value.toPrecision(3))}${verdict}`;
}

/** The benchmarks that the command names, else all. */
const named = Object.entries(MEASURES).filter(([name]) => process.argv.includes(name));
const asJson = process.argv.includes('--json');
const figures: Figure[] = [];
// One at a time, so that no benchmark slows another. If no name matches, all of them run.
for (const [, measure] of named.length ? named : Object.entries(MEASURES)) {
  const measured = await measure();
  figures.push(...measured);
  if (!asJson) console.info(measured.map(line).join('\n'));
}
// Keeps name and value and drops the limit; figures that share a name would overwrite each other.
if (asJson) console.info(JSON.stringify(Object.fromEntries(figures)));
process.exit(figures.every(holds) ? 0 : 1);
