/*
 * Prints three runs of `reading`, then two of `firstSync`, and exits.
 */
import { reading } from './reading';
import { firstSync } from './firstSync';
console.warn = () => {};
for (let i = 0; i < 3; i++) console.log(await reading());
for (let i = 0; i < 2; i++) console.log(await firstSync());
process.exit();
