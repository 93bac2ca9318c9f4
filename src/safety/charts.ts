// Dormant: scales and paths for the charts of the staff's telemetry page, which no screen shows yet.

import { shortDate } from '../base/calendar';
import { hhmm } from '../base/dates';
import { clamp } from '../base/numbers';

/** A value that isn't finite, such as NaN, marks a gap. */
export type Ponto = readonly [time: number, value: number];

export interface SerieTel {
  pontos: readonly Ponto[];
}

/** The domain of a chart: the ranges of time and value that it shows. */
export interface DominioTel {
  t0: number;
  t1: number;
  vmin: number;
  vmax: number;
}

/** An axis that ends on a round value, with about `count` round steps. */
export function escalaY(max: number, unit: string, min = 0, count = 5): { min: number; max: number; ticks: number[] } {
  const highest = Math.max(Number.isFinite(max) ? max : 0, unit === 'pct' ? 10 : Number.NEGATIVE_INFINITY);
  const top = highest > min ? highest : min + 1;
  const raw = (top - min) / count;
  const power = 10 ** Math.floor(Math.log10(raw));
  const step = raw > 0 ? power * ([1, 2, 5].find((factor) => raw / power <= factor) ?? 10) : 1;
  const end = Math.min(Math.ceil(top / step) * step, unit === 'pct' ? 100 : Number.POSITIVE_INFINITY);
  const ticks = [];
  for (let tick = min; tick <= end + step / 1e6; tick += step) ticks.push(Math.round(tick / step) * step);
  return { min, max: end, ticks };
}

/** Downsamples to `limit` points: both ends, and the highest point of each bucket between, so that no peak is lost. */
export function downsample(points: readonly Ponto[], limit = 150): readonly Ponto[] {
  if (limit < 3 || points.length <= limit) return points;
  const start = (bucket: number) => 1 + Math.floor((bucket * (points.length - 2)) / (limit - 2));
  const peaks = Array.from({ length: limit - 2 }, (_, bucket) =>
    points.slice(start(bucket), start(bucket + 1)).reduce((peak, point) => (point[1] > peak[1] ? point : peak)),
  );
  return [points[0]!, ...peaks, points.at(-1)!];
}

export function dominio(series: readonly SerieTel[]): DominioTel | undefined {
  const points = series.flatMap(({ pontos }) => pontos).filter(([, value]) => Number.isFinite(value));
  return points.reduce<DominioTel | undefined>(
    (seen, [time, value]) => ({
      t0: Math.min(time, seen?.t0 ?? time),
      t1: Math.max(time, seen?.t1 ?? time),
      vmin: 0,
      vmax: Math.max(value, seen?.vmax ?? value),
    }),
    undefined,
  );
}

/** SVG path data. The line breaks at a gap, and where more than three of its `step` seconds are missing. */
export function caminhoSerie(
  points: readonly Ponto[],
  { t0, t1, vmin, vmax }: DominioTel,
  { x, y, w, h }: Record<'x' | 'y' | 'w' | 'h', number>,
  step = 0,
): string {
  const rounded = (value: number) => Math.round(value * 100) / 100;
  return points
    .map(([time, value], index) => {
      if (!Number.isFinite(value)) return '';
      const before = points[index - 1];
      const goesOn = before && Number.isFinite(before[1]) && !(step > 0 && time - before[0] > step * 3000);
      const across = (time - t0) / (t1 - t0 || 1);
      const up = (clamp(value, vmin, vmax) - vmin) / (vmax - vmin || 1);
      return `${goesOn ? 'L' : 'M'}${rounded(x + across * w)} ${rounded(y + h - up * h)}`;
    })
    .join('');
}

export const ticksX = (t0: number, t1: number, count = 5): number[] =>
  count < 2 || t1 <= t0
    ? [t0]
    : Array.from({ length: count }, (_, tick) => Math.round(t0 + ((t1 - t0) * tick) / (count - 1)));

export const rotuloX = (time: number, janela: string): string =>
  janela === '7d' || janela === '24h' ? `${shortDate(time)}, ${hhmm(time)}` : hhmm(time);

export const pontoMaisProximo = (points: readonly Ponto[], time: number): Ponto | undefined =>
  points.reduce<Ponto | undefined>(
    (nearest, point) => (nearest && Math.abs(nearest[0] - time) <= Math.abs(point[0] - time) ? nearest : point),
    undefined,
  );
