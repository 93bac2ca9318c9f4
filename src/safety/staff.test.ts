/*
 * Checks the pure helpers behind the staff screens in one table: roles, telemetry formats, chart
 * geometry and alerts. Small factories build the servers, alerts and points, and each row pairs a
 * computed value with the one expected. The calls run while the table is built, so one that throws
 * stops the file before its tests start.
 */
import { expect, it } from 'vitest';
import {
  type Alerta,
  alertaAcaoTexto,
  alertaAcoes,
  alertaSelo,
  emailValido,
  filtrarAlertas,
  parseDestinatarios,
} from './alerts';
import { caminhoSerie, dominio, downsample, escalaY, type Ponto, pontoMaisProximo, rotuloX, ticksX } from './charts';
import { sortStaff, staffAddress, staffAtLeast, staffCan } from './staffRoles';
import { agruparPorRegiao, corUso, formatDuracao, formatTel, isTelJanela, saudeServidor } from './telemetry';

/**
 * Servers are up unless told otherwise; the grouping row relies on that to count one of the two in
 * 'central' as down.
 */
const server = (regiao: string, instancia: string, no_ar = true) => ({ regiao, servico: 'api', instancia, no_ar });
const alert = (gravidade: Alerta['gravidade'], atualizado_em: number, estado: Alerta['estado'] = 'aberto') => ({
  gravidade,
  atualizado_em,
  estado,
});
/**
 * Spaces the values 10,000 apart from 0, so `points(1, 2)` is [[0, 1], [10000, 2]]; 5000 lies
 * midway, and the row for it expects the earlier point.
 */
const points = (...values: number[]): Ponto[] => values.map((value, n) => [n * 10_000, value]);
/**
 * A box of 100 by 10 makes the paths easy to check: among four points the second lies at x 33.33,
 * and of a maximum of 3 the value 1 lies at y 6.67. The values need at least one real number, as
 * `dominio` gives undefined without.
 */
const path = (pontos: Ponto[], step?: number) =>
  caminhoSerie(pontos, dominio([{ pontos }])!, { x: 0, y: 0, w: 100, h: 10 }, step);

// In the paths, a second "M" marks a gap: at NaN, or with step 10 after a distance of 31,000,
// while 30,000 is still joined. 'constructor' stands for names that every object inherits, which
// must not be found as a permission or an action. The alert row expects critical ones first, the
// newer before the older, and the resolved one left out.
it.each([
  [
    [staffAtLeast('', 'nada'), staffAtLeast('moderador', 'nada'), staffCan('super', 'constructor')],
    [false, true, false],
  ],
  [[' ', 'ana', '@ana', 'ana:y'].map((typed) => staffAddress(typed, 'x')), ['', '@ana:x', '@ana:x', '@ana:y']],
  [
    sortStaff([
      { user_id: 'a', role: '' },
      { user_id: 'c', role: 'super' },
      { user_id: 'b', role: 'super' },
    ]).map(({ user_id }) => user_id),
    ['b', 'c', 'a'],
  ],

  [[-1, 59.6, 3600, 3660, 90_000].map(formatDuracao), ['0 s', '1 min', '1 h', '1 h 1 min', '1 d 1 h']],
  [
    [Number.NaN, 1023, -1536, 5 * 1024 ** 5].map((value) => formatTel(value, 'bytes')),
    ['—', '1.023 B', '-1,5 KiB', '5.120 TiB'],
  ],
  [[999, 1500, 2.5e6].map((value) => formatTel(value, 'n')), ['999', '1,5 mil', '2,5 mi']],
  [['pct', 'ms', 'req_s', 'outra'].map((unit) => formatTel(9.256, unit)), ['9,3%', '9,3 ms', '9,26 req/s', undefined]],
  [[74, 75, 90].map((cpu_pct) => saudeServidor({ ...server('', ''), cpu_pct })), ['ok', 'atencao', 'critico']],
  [
    [saudeServidor(server('', '', false)), corUso(90), isTelJanela('2h')],
    ['critico', '#c3373a', false],
  ],
  [
    agruparPorRegiao([server('a', '1'), server('central', '2'), server('central', '3', false)]).map(
      ({ servidores, fora }) => [servidores.map(({ instancia }) => instancia).join(), fora],
    ),
    [
      ['3,2', 1],
      ['1', 0],
    ],
  ],

  [escalaY(37, 'n'), { min: 0, max: 40, ticks: [0, 10, 20, 30, 40] }],
  [
    [escalaY(3, 'pct').ticks[1], escalaY(150, 'pct').ticks, escalaY(Number.NaN, 'n').max],
    [2, [0, 50, 100], 1],
  ],
  [
    downsample(points(0, 1, 9, 2, 7, 7, 3, 0), 4),
    [
      [0, 0],
      [20_000, 9],
      [40_000, 7],
      [70_000, 0],
    ],
  ],
  [path(points(0, 3, Number.NaN, 1)), 'M0 10L33.33 0M100 6.67'],
  [
    path(
      [
        [0, 1],
        [30_000, 1],
        [61_000, 1],
      ],
      10,
    ),
    'M0 0L49.18 0M100 0',
  ],
  [
    [dominio([{ pontos: points(Number.NaN) }]), ticksX(0, 10, 4), ticksX(5, 5)],
    [undefined, [0, 3, 7, 10], [5]],
  ],
  [
    [pontoMaisProximo(points(1, 2), 5000), rotuloX(+new Date(2030, 2, 4, 9, 5), '7d')],
    [[0, 1], '04/03, 09:05'],
  ],

  [
    filtrarAlertas(
      [alert('aviso', 9), alert('critico', 1), alert('critico', 2), alert('critico', 3, 'resolvido')],
      'aberto',
    ).map(({ atualizado_em }) => atualizado_em),
    [2, 1, 9],
  ],
  [
    [alertaAcoes({ estado: 'reconhecido' }), alertaSelo({ criticos: 0, abertos: 4 }), alertaAcaoTexto('constructor')],
    [{ reconhecer: false, resolver: true }, 4, 'constructor'],
  ],
  [parseDestinatarios(' a@x.y, b;\nA@x.y a@x.y').filter(emailValido), ['a@x.y', 'A@x.y']],
])('gives %j', (given, expected) => expect(given).toEqual(expected));
