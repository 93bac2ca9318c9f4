/*
 * Condenses WebRTC statistics into round-trip time, packet loss and bit rate, and turns those into
 * a quality level or a Portuguese label. `netStats` keeps no state: the caller holds on to the
 * returned `totals` and hands them back as `previous`, because loss and bit rate are differences
 * between two samples. A null figure means "not known", which the level and the label treat
 * differently from zero.
 */
import { type Json, number } from '../base/json';

export interface NetStats {
  rttMs: number | null;
  lossPct: number | null;
  mbps: number | null;
  /** Cumulative counters of this sample, which the next sample subtracts from its own. */
  totals: { bytes: number; lost: number; received: number; at: number };
}

const rounded = (value: number, decimals: number): number => Math.round(value * 10 ** decimals) / 10 ** decimals;

/** Round-trip time, packet loss and bit rate from WebRTC statistics. The last two need the previous sample. */
export function netStats(reports: Json[][], previous: NetStats['totals'] | null, at: number): NetStats {
  // The reports' counters are cumulative, so each sample sums them from zero.
  const totals = { bytes: 0, lost: 0, received: 0, at };
  const seen = new Set<unknown>();
  let rtt: number | null = null;
  for (const entry of reports.flat()) {
    // One entry can occur in several reports; counting it twice would inflate the totals.
    if (seen.has(entry.id)) continue;
    seen.add(entry.id);
    const { type, currentRoundTripTime, roundTripTime } = entry;
    if (type === 'candidate-pair') {
      const isInUse = (entry.nominated || entry.selected) && entry.state === 'succeeded';
      // Seconds become milliseconds, and the slowest pair in use wins.
      if (isInUse && typeof currentRoundTripTime === 'number') rtt = Math.max(rtt ?? 0, currentRoundTripTime * 1000);
    } else if (type === 'remote-inbound-rtp') {
      // Only a fallback: it fills in when no figure has been found yet.
      if (typeof roundTripTime === 'number') rtt ??= roundTripTime * 1000;
    } else if (type === 'inbound-rtp') {
      totals.bytes += number(entry.bytesReceived);
      // WebRTC allows a negative loss count, which duplicate packets cause.
      totals.lost += Math.max(0, number(entry.packetsLost));
      totals.received += number(entry.packetsReceived);
    } else if (type === 'outbound-rtp') totals.bytes += number(entry.bytesSent);
  }
  const rttMs = rtt === null ? null : Math.round(rtt);
  // Without elapsed time there is no rate, but `totals` still serves as the next baseline.
  if (!previous || at <= previous.at) return { rttMs, lossPct: null, mbps: null, totals };
  // A sum falls when a stream disappears; that counts as no progress.
  const since = (counter: keyof typeof totals) => Math.max(0, totals[counter] - previous[counter]);
  // With 2 lost and 98 received, the loss is 2%; `|| 1` makes it 0 when nothing arrived. 250,000
  // bytes in 1000 ms are 2 Mb/s.
  return {
    rttMs,
    lossPct: rounded((100 * since('lost')) / (since('lost') + since('received') || 1), 1),
    mbps: rounded((since('bytes') * 8) / since('at') / 1000, 2),
    totals,
  };
}

/** Dormant, like `netLabel`: a call shows the quality that the media server tells. */
export function netLevel({ rttMs, lossPct }: Pick<NetStats, 'rttMs' | 'lossPct'>): 'unknown' | 'bad' | 'fair' | 'good' {
  if (rttMs === null && lossPct === null) return 'unknown';
  // A missing figure counts as 0, so the other one alone decides.
  const [rtt, loss] = [rttMs ?? 0, lossPct ?? 0];
  if (rtt > 400 || loss > 8) return 'bad';
  return rtt > 150 || loss > 2 ? 'fair' : 'good';
}

const written = (value: number): string => value.toLocaleString('pt-BR', { maximumFractionDigits: value < 10 ? 1 : 0 });

export const netLabel = ({ rttMs, lossPct, mbps }: Omit<NetStats, 'totals'>): string =>
  [
    rttMs !== null && `${rttMs} ms`,
    lossPct !== null && `${written(lossPct)}% perda`,
    mbps !== null && `${written(mbps)} Mb/s`,
  ]
    .filter(Boolean)
    .join(' · ');
