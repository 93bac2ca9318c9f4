import { counted } from '../base/strings';
import { type ModeChange, modeDef } from './modeTable';

/** A user id is shown by its first part; a nick or mask as it is. */
export const shownArg = (text: string): string => /^@([^:*?\s]+):[a-z\d.-]+(?::\d+)?$/i.exec(text)?.[1] ?? text;

/** The changes as a short list: "+o gato, -v gato". */
export const formatModes = (changes: readonly ModeChange[]): string =>
  changes.map(({ sign, mode, arg }) => `${sign}${mode}${arg ? ` ${shownArg(arg)}` : ''}`).join(', ');

/** One change in words, without a full stop. */
export const describeMode = ({ sign, mode, arg: value }: ModeChange): string => {
  const on = sign === '+';
  const arg = shownArg(value ?? '');
  const def = modeDef(mode);
  const name = def?.name ?? mode;
  if (def?.kind === 'prefix') return on ? `deu ${name} (+${mode}) para ${arg}` : `tirou ${name} (-${mode}) de ${arg}`;
  if (def?.kind === 'list' && arg) {
    if (mode === 'b') return on ? `bloqueou ${arg} (+b)` : `liberou ${arg} (-b)`;
    const exception = `exceção de ${mode === 'e' ? 'bloqueio' : 'convite'}`;
    return on ? `abriu ${exception} para ${arg} (+${mode})` : `tirou a ${exception} de ${arg} (-${mode})`;
  }
  switch (mode) {
    case 'k':
      return on ? 'pôs senha no canal (+k)' : 'tirou a senha do canal (-k)';
    case 'W':
      return on ? `ligou o modo lento: ${arg}s entre mensagens (+W ${arg})` : 'desligou o modo lento (-W)';
    case 'l':
      return on ? `limitou o canal a ${counted(Number(arg), 'pessoa')} (+l ${arg})` : 'tirou o limite de pessoas (-l)';
    case 'V':
      return on ? 'liberou o vídeo nas chamadas (+V)' : 'desligou o vídeo nas chamadas (-V)';
  }
  return `${on ? 'ligou' : 'desligou'} o modo ${name} (${sign}${mode})`;
};

/** One change as the channel service tells it; the label is the channel's name with its "#". */
export const chanservModeText = (change: ModeChange, channelLabel: string): string => {
  const { sign, mode, arg } = change;
  const def = modeDef(mode);
  if (def?.kind !== 'prefix' || !arg) return `${describeMode(change)}.`;
  if (sign === '-') return `removeu modo (-${mode}) de ${shownArg(arg)}.`;
  return mode === 'v'
    ? `${shownArg(arg)} agora tem voz (+v) no ${channelLabel}.`
    : `${shownArg(arg)} agora é ${def.name} (+${mode}) do ${channelLabel}.`;
};

const phrase = (changes: readonly ModeChange[], verb: string, open = '', close = ''): string[] => {
  if (changes.length === 0) return [];
  const args = changes.flatMap(({ mode, arg }) => (arg && mode !== 'k' ? [shownArg(arg)] : []));
  const spec = [changes[0]!.sign + changes.map(({ mode }) => mode).join(''), ...args].join(' ');
  return [`${verb} ${changes.length === 1 ? 'modo' : 'os modos'} ${open}${spec}${close}`];
};

/** Several changes of one person in one sentence. A channel's password is never told. */
export const groupModesText = (changes: readonly ModeChange[]): string => {
  if (changes.length === 1) return `${describeMode(changes[0]!)}.`;
  const signed = (sign: string) => changes.filter((change) => change.sign === sign);
  return `${[...phrase(signed('-'), 'removeu', '(', ')'), ...phrase(signed('+'), 'definiu')].join(' e ')}.`;
};
