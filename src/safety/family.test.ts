/*
 * Checks the family feature: its texts and steppers, the facts shown about a friend request, the
 * API's failures, and the two services that work on timers. The timed cases run on a fake clock,
 * so a whole day passes at once and the exact moment of each call can be compared.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FamilyApi, type FamilyRequest, type UsageBeatAnswer } from '../api/family';
import { DAY } from '../base/calendar';
import { familyCodeFromUrl } from './familyEntry';
import { accountAge, requestFacts, requestLine, requestPhrase } from './familyRequests';
import { stepHHMM, stepLimit } from './familyRules';
import { activityText, familyWhen, fmtMinutes, limitLine, weekAverage } from './familyTexts';
import { RuleChanges } from './services/RuleChanges';
import { UsageBeat } from './services/UsageBeat';

const now = new Date(2030, 4, 20, 10).getTime();

// The helpers run while this table is built, so "now" must be set above it. Some rows fix a rule:
// 59.6 minutes is rounded before it is split, giving "1h"; the average skips empty days, (10 + 21)
// / 2 = 15.5, hence 16; a clock time wraps at midnight; a limit of 20 steps up to 30, not 35, and
// stops at 0 and 1440.
it.each([
  [[-5, 59.6, 61].map(fmtMinutes), ['0 min', '1h', '1h01']],
  [
    [limitLine(130, 120), limitLine(30, 120)],
    ['Limite de 2h · acabou', 'Limite de 2h · sobra 1h30'],
  ],
  [weekAverage([0, 10, 0, 21].map((min) => ({ day: '', min }))), 16],
  [[0.9, 30, 31].map((days) => accountAge(now - days * DAY, now)), ['desde hoje', 'há 30 dias', 'há 1 mês']],
  [
    [new Date(2029, 2, 20), new Date(2028, 4, 20), new Date(2029, 4, 21)].map((day) => accountAge(+day, now)),
    ['há 1 ano e 2 meses', 'há 2 anos', 'há 11 meses'],
  ],
  [[0, 1, 2].map((days) => familyWhen(now - days * DAY, now)), ['hoje 10:00', 'ontem 10:00', '18 mai 10:00']],
  [
    [stepHHMM('23:45', 30), stepHHMM('00:10', -30)],
    ['00:15', '23:40'],
  ],
  [
    [stepLimit(20, 15), stepLimit(20, -15), stepLimit(1440, 15)],
    [30, 0, 1440],
  ],
  [['x/?a=1&familia=A%2DB#c', 'x/?familia=%E0', 'x/?minhafamilia=A'].map(familyCodeFromUrl), ['A-B', '', '']],
  [
    activityText({ at: 0, kind: 'blocked', detail: 'constructor', target_name: 'sala' }, String),
    'Tentativa bloqueada: #sala',
  ],
])('gives %j', (given, expected) => expect(given).toEqual(expected));

it('puts the alerts about a stranger first, each group in its order', () => {
  const info = {
    band: '13-17',
    since: now - 3 * DAY,
    mutual_friends: 5,
    mutual_names: ['@ana:x', '@rui:x'],
    common_channels: 0,
    sanctions: 1,
  };
  const request: FamilyRequest = { id: 1, kind: 'friend', target: '@z:x', attempts: 2, created_at: now, info };
  // Marks each alert with "! " so that one list shows both the order and the kind. Two names are
  // known out of 5 mutual friends, which leaves "mais 3".
  expect(requestFacts(request, now).map(({ text, alert }) => (alert ? `! ${text}` : text))).toEqual([
    '! No Vorla há 3 dias',
    '! 1 sanção da equipe',
    '13 a 17 anos',
    '5 amigos em comum: ana, rui e mais 3',
    'Nenhum canal em comum',
    'Nenhuma denúncia em aberto',
  ]);
  expect(requestLine(request, requestPhrase(request, 'zé', 'teo'), now)).toBe(
    'teo quer ser amigo de zé · 5 amigos em comum: ana, rui e mais 3 · 2 tentativas',
  );
});

it("passes on the network's own failure", async () => {
  const failure = new TypeError('sem rede');
  // The very same error object must come out; a wrapped copy would fail this check.
  await expect(
    new FamilyApi(
      '',
      () => '',
      () => Promise.reject(failure),
    ).home(),
  ).rejects.toBe(failure);
});

describe('in time', () => {
  beforeEach(() => void vi.useFakeTimers({ now: 0 }));
  afterEach(() => void vi.useRealTimers());

  it('beats as the server says, within bounds, and in one chain', async () => {
    // Each answer sets the wait before the next beat: 5 s is raised to 30, a failure (null) waits
    // 120, 3600 is cut to 900, and no value means 60. That gives beats at 5, 35, 155, 1055 and
    // 1115 s.
    const answers: (Partial<UsageBeatAnswer> | null)[] = [
      { next_s: 5, rules_version: 7 },
      null,
      { next_s: 3600 },
      {},
      {},
    ];
    const sent: unknown[] = [];
    const beat = new UsageBeat(
      {
        async beat({ rules_version }) {
          sent.push([Date.now() / 1000, rules_version]);
          const answer = answers.shift();
          // Stops during the last beat, so a sixth one within the day would mean that stopping
          // failed.
          if (!answers.length) beat.stop();
          if (!answer) throw new Error();
          return { tracked: true, ...answer };
        },
      },
      { label: '', room: () => undefined, visible: () => true },
    );
    beat.start();
    // A second start must not open a second chain, which would send beats twice.
    beat.start();
    await vi.advanceTimersByTimeAsync(DAY);
    expect(sent).toEqual([
      [5, undefined],
      [35, 7],
      [155, 7],
      [1055, 7],
      [1115, 7],
    ]);
  });

  it('saves the last press of each stepper, at once on leaving, and takes a refused one back', async () => {
    const changes = new RuleChanges();
    const save = vi.fn(async (_: object) => {});
    // Three presses on one field leave a single save, with the last value; the other field is
    // saved on its own.
    for (const minutes of [75, 90, 105]) changes.change('daily_limit_min', minutes, save, 700);
    changes.change('rest_start', '21:30', save, 700);
    // One millisecond before the delay ends nothing is sent, yet both values can already be read
    // as unsaved.
    await vi.advanceTimersByTimeAsync(699);
    expect([save.mock.calls, changes.unsaved.get()]).toEqual([[], { daily_limit_min: 105, rest_start: '21:30' }]);
    await vi.advanceTimersByTimeAsync(1);
    expect(save.mock.calls.flat()).toEqual([{ daily_limit_min: 105 }, { rest_start: '21:30' }]);

    changes.change('rest_end', '06:00', () => Promise.reject(new Error('não')), 700);
    changes.change('rest_on', true, save, 700);
    // Sends both waiting changes without the 700 ms; the clock then moves by 0 only to let the
    // promises settle.
    changes.flush();
    await vi.advanceTimersByTimeAsync(0);
    // The refused value is taken back as well, so nothing stays unsaved and only its message
    // remains.
    expect([changes.unsaved.get(), changes.error.get()]).toEqual([{}, 'não']);

    // A newer change to the same field overtakes this one, so its refusal must not show, and the
    // earlier message is gone too.
    changes.change('rest_on', false, () => Promise.reject(new Error('não')));
    changes.change('rest_on', true, save);
    await vi.advanceTimersByTimeAsync(0);
    expect(changes.error.get()).toBe('');
  });
});
