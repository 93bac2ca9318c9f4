/*
 * Checks that an abbreviation skips signs, keeps accents and is lower case.
 */
import { expect, it } from 'vitest';
import { channelAbbrev } from './names';

it('abbreviates a channel by its first two letters', () => expect(channelAbbrev('#-Água')).toBe('#ág'));
