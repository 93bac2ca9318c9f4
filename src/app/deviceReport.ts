import type { DeviceReport } from '../api/account';
import type { ProductApi } from '../api/ProductApi';
import { text } from '../base/json';

export const VISITOR_ID_RE = /^[\w-]{8,64}$/;
export const EVENT_ID_MAX = 128;
export const DEVICE_REPORT_EVERY_MS = 24 * 3_600_000;

export interface IdentificationConfig {
  apiKey: string;
  region: 'eu' | 'ap' | 'us';
}

/** Null when the build has no key: then the service is not loaded, and nothing is sent. */
export function configFingerprint(key = '', region = ''): IdentificationConfig | null {
  const place = region.trim().toLowerCase();
  return key.trim() ? { apiKey: key.trim(), region: place === 'eu' || place === 'ap' ? place : 'us' } : null;
}

export const isValidVisitorId = (value: unknown): value is string => VISITOR_ID_RE.test(text(value));

export const buildDeviceReport = (visitor: unknown, event: unknown, plataforma: string): DeviceReport | null =>
  isValidVisitorId(visitor) ? { visitor_id: visitor, event_id: text(event).slice(0, EVENT_ID_MAX), plataforma } : null;

/** Once a day, and also when `last` lies in the future, because the clock was set back. */
export const shouldReportDevice = (last: number | undefined, now: number): boolean =>
  !last || last > now || now - last >= DEVICE_REPORT_EVERY_MS;

/** Dormant: no screen shows the staff an account's devices yet. */
export const deviceLabel = ({ plataforma, times }: { plataforma: string; times: number }): string =>
  `${plataforma} · ${times} ${times === 1 ? 'vez' : 'vezes'}`;

interface Report {
  api: Pick<ProductApi, 'reportDevice'>;
  userId: string;
  plataforma: string;
  /** What the identification service says of this device. */
  getData(): Promise<{ visitor_id?: unknown; event_id?: unknown }>;
  /** When the account was last reported from this device. */
  ler(userId: string): Promise<number | undefined>;
  gravar(userId: string, time: number): Promise<void>;
  now?(): number;
}

/** Reports the device to the product API, once a day for each account. Resolves with whether it was sent. */
export async function enviarAparelho({
  api,
  userId,
  plataforma,
  getData,
  ler,
  gravar,
  now = Date.now,
}: Report): Promise<boolean> {
  const time = now();
  try {
    if (!shouldReportDevice(await ler(userId), time)) return false;
    const { visitor_id, event_id } = await getData();
    const report = buildDeviceReport(visitor_id, event_id, plataforma);
    if (!report) return false;
    await api.reportDevice(report);
    await gravar(userId, time);
    return true;
  } catch {
    return false;
  }
}
