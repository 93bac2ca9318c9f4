import { refuse } from '../base/checked';
import { typedNumber } from '../base/numbers';
import { type ModeChange, modeDef } from './modeTable';

/** Reads a mode change as people type it: signs and letters first, then the arguments in the order of the letters. */
export const parseModes = (spec: string): { ok: true; changes: ModeChange[] } | { ok: false; error: string } => {
  const [letters = '', ...args] = spec.trim().split(/\s+/);
  if (!/^[+-]/.test(letters)) return refuse('uso: /mode +o apelido, /mode +mt, /mode -i');
  const changes: ModeChange[] = [];
  let sign: ModeChange['sign'] = '+';
  const wholeUpTo = (max: number): string | undefined => {
    const typed = args.shift() ?? '';
    const value = /^0[xob]/i.test(typed) ? Number(typed) : typedNumber(typed);
    return Number.isInteger(value) && value >= 1 && value <= max ? String(value) : undefined;
  };
  for (const mode of letters) {
    if (mode === '+' || mode === '-') {
      sign = mode;
      continue;
    }
    const def = modeDef(mode);
    if (!def) return refuse(`modo ${mode} não existe · veja /mode ou a ajuda`);
    if (!def.supported) return refuse(`modo ${mode} (${def.name}) ainda não funciona aqui`);
    if (mode === 'n') return refuse('o modo n fica sempre ligado');
    if (mode === 'q') return refuse('o Founder (+q) é quem criou o canal; não dá para passar');

    let arg: string | undefined;
    if (def.kind !== 'flag') {
      arg = args.shift()?.replace(/^[~&@%+](?=[^*?])/, '');
      if (!arg && def.kind === 'prefix') return refuse(`o modo ${sign}${mode} precisa de um apelido`);
    } else if (sign === '+' && mode === 'k') {
      arg = args.shift();
      if (!arg) return refuse('uso: /mode +k senha');
    } else if (sign === '+' && mode === 'W') {
      arg = wholeUpTo(3600);
      if (!arg) return refuse('uso: /mode +W segundos (ex.: /mode +W 10, até 3600)');
    } else if (sign === '+' && mode === 'l') {
      arg = wholeUpTo(100_000);
      if (!arg) return refuse('uso: /mode +l número (ex.: /mode +l 50)');
    }
    changes.push(arg ? { sign, mode, arg } : { sign, mode });
  }
  return changes.length > 0 ? { ok: true, changes } : refuse('nenhum modo para mudar');
};

/**
 * The earlier changes that no later one repeats or takes back, then the later ones. A switch has one value at a time,
 * so "-l" takes back "+l 50".
 */
export const mergeModeChanges = (earlier: readonly ModeChange[], later: readonly ModeChange[]): ModeChange[] => {
  const key = ({ mode, arg = '' }: ModeChange) =>
    modeDef(mode)?.kind === 'flag' ? mode : `${mode} ${arg.toLowerCase()}`;
  const changed = new Set(later.map(key));
  return [...earlier.filter((change) => !changed.has(key(change))), ...later];
};

/** Seconds to wait before the next message, from the time of the last one. */
export const slowWait = (slowSeconds: number, lastSentTs: number, now: number): number =>
  slowSeconds && lastSentTs ? Math.max(0, Math.ceil((lastSentTs + slowSeconds * 1000 - now) / 1000)) : 0;
