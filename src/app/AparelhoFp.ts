/*
 * Hands `enviarAparelho` what it needs to report this device for the signed-in account, and runs
 * again when the account or its client changes.
 */
import { useEffect } from 'react';
import type { ProductApi } from '../api/ProductApi';
import { number } from '../base/json';
import { identification, reportTimes } from '../platform/identification';
import { configFingerprint, enviarAparelho } from './deviceReport';

/**
 * Computed once, when the module loads, so the environment must be set before the import.
 */
const config = configFingerprint(
  process.env.EXPO_PUBLIC_IDENTIFICATION_KEY,
  process.env.EXPO_PUBLIC_IDENTIFICATION_REGION,
);

/** Reports this device's fingerprint for the account, in builds that have a key for the service. Draws nothing. */
export function AparelhoFp({ api, userId }: { api: ProductApi; userId: string }) {
  useEffect(() => {
    if (!config || !identification) return;
    const { getVisitorData } = identification;
    enviarAparelho({
      api,
      userId,
      plataforma: 'android',
      getData: () => getVisitorData(config.apiKey, config.region),
      ler: async (id) => number((await reportTimes.read())[id]),
      // Reads the stored times again and spreads them, so writing one id keeps the others.
      gravar: async (id, time) => reportTimes.write({ ...(await reportTimes.read()), [id]: time }),
    });
  }, [api, userId]);
  return null;
}
