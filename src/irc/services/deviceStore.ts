/*
 * Stores the partner networks' switch, consent and saved channels under one key each, through two
 * helpers that treat an unreadable value as one never saved and an off or empty value as a key to
 * remove.
 */
import { secureStore } from '../../platform/secureStore';
import { IRC_EXTERNO_REGRAS_VERSAO, parseAceite, type RulesConsent } from '../access';
import type { SavedPartnerChannel } from '../partnerNetwork';
import { parseGuardadas } from '../savedChannels';
import { CHANNELS, CONSENT, ON } from './deviceKeys';

const read = (key: string) => secureStore.get(key).catch(() => null);

/**
 * Only a failed removal is swallowed; the promise of a set goes to the caller as it is.
 */
const write = (key: string, value: string | false) =>
  value ? secureStore.set(key, value) : secureStore.remove(key).catch(() => {});

export const carregaLigado = async (): Promise<boolean> => (await read(ON)) === '1';

export const gravaLigado = (on: boolean): Promise<void> => write(ON, on && '1');

export const carregaAceite = async (): Promise<RulesConsent | null> => parseAceite(await read(CONSENT));

/**
 * Stores the version of the rules beside the time, so that the consent says which rules it was
 * given for.
 */
export const gravaAceite = (): Promise<void> =>
  write(CONSENT, JSON.stringify({ versao: IRC_EXTERNO_REGRAS_VERSAO, em: Date.now() }));

export const carregaGuardadas = async (): Promise<SavedPartnerChannel[]> => parseGuardadas(await read(CHANNELS));

export const gravaGuardadas = (saved: readonly SavedPartnerChannel[]): Promise<void> =>
  write(CHANNELS, saved.length > 0 && JSON.stringify(saved));
