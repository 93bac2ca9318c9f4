/*
 * Builds the submenu that shows a channel's modes and changes them. The current flags are read
 * once, when the menu is built, and decide each row's check mark, its hint and the sign it will
 * send. Switches, numbered modes and the password all end in the same `change` helper, which calls
 * `session.setModes` with a single change.
 */
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { type MenuItem, menuOf } from '../menuItem';

/**
 * Rows with `ofPowers` are shown only to those who may change power levels; the other rows aren't
 * filtered here.
 */
const FLAGS = [
  { mode: 'm', label: 'Moderado (só quem tem voz fala)', ofPowers: true },
  { mode: 't', label: 'Tópico protegido', ofPowers: true },
  { mode: 'i', label: 'Só convite' },
  { mode: 'c', label: 'Sem cores' },
  { mode: 'M', label: 'Sem mensagens de voz' },
  { mode: 'N', label: 'Sem chamadas' },
  { mode: 'V', label: 'Vídeo nas chamadas' },
  { mode: 'C', label: 'Câmera obrigatória' },
] as const;

/** The modes of a channel, for whoever may change them. */
export function modeItem(session: ChatSession, { id, name }: RoomEntry): MenuItem {
  const flags = session.modeFlags(id);
  // A global operator passes whatever their own level in the channel is.
  const mayChangePowers = session.oper || session.powerOf(id, session.userId) >= session.levels(id).powers;
  // Returns a handler instead of acting, so building the menu sends nothing.
  const change = (sign: '+' | '-', mode: string, arg?: string) => () => session.setModes(id, [{ sign, mode, arg }]);

  /** A mode with a number; 0 takes it away. */
  const amounts = (mode: string, current: number, labels: [amount: number, label: string][]): MenuItem[] =>
    labels.map(([amount, label]) => ({
      label,
      hint: amount ? `+${mode} ${amount}` : `-${mode}`,
      checked: amount === current,
      onPress: amount ? change('+', mode, String(amount)) : change('-', mode),
    }));

  return {
    label: 'Modos do canal',
    icon: 'sliders',
    hint: '/mode',
    sub: menuOf(
      FLAGS.filter((flag) => mayChangePowers || !('ofPowers' in flag)).map(({ mode, label }) => {
        // Calls have video until somebody takes it away.
        const on = mode === 'V' ? !flags.V : flags[mode];
        // A press reverses what the row shows. With `m` unset the row is unchecked and sends `+m`.
        // `V` is read inverted: while `flags.V` is unset the row is checked and sends `-V`.
        const sign = on ? '-' : '+';
        return { label, hint: sign + mode, checked: on, onPress: change(sign, mode) };
      }),
      'sep',
      {
        label: 'Modo lento',
        icon: 'clock',
        hint: flags.slow ? `${flags.slow} s` : 'desligado',
        sub: amounts('W', flags.slow, [
          [0, 'Desligado'],
          [5, '5 segundos'],
          [10, '10 segundos'],
          [30, '30 segundos'],
          [60, '1 minuto'],
        ]),
      },
      {
        label: 'Limite de pessoas',
        icon: 'users',
        hint: flags.limit ? String(flags.limit) : 'sem limite',
        sub: amounts('l', flags.limit, [
          [0, 'Sem limite'],
          [25, '25 pessoas'],
          [50, '50 pessoas'],
          [100, '100 pessoas'],
          [250, '250 pessoas'],
        ]),
      },
      flags.k
        ? { label: 'Tirar a senha', icon: 'lock', hint: '-k', onPress: change('-', 'k') }
        : {
            label: 'Pôr senha',
            icon: 'lock',
            hint: '+k',
            ask: {
              title: `Senha de #${name}`,
              text: `Quem não está no canal entra com /join #${name} senha.`,
              field: 'Senha para entrar',
              required: true,
              confirm: 'Pôr senha',
              // `change` only makes the handler, hence the second call that runs it with the typed
              // password.
              run: (password) => change('+', 'k', password)(),
            },
          },
    ),
  };
}
