/*
 * Draws the summary page of one family account, from today's use and the current state down to the
 * week's bars and the blocked attempts. Nearly all of it is computed on each render from `sum`,
 * which the parent passes in; `TodayTimeline` alone asks the API, with its own `useAnswer`.
 * Presses leave through `onOpen` and `onTab`, so moving between pages is the parent's work. The
 * cards below the main component take just the slice of the summary that they draw, and share one
 * style sheet.
 */
import { Pressable, Text, View } from 'react-native';
import type { DependentSummary, FamilyApi, FamilyRequest, UsageDay } from '../../../api/family';
import { hhmm } from '../../../base/dates';
import { counted } from '../../../base/strings';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { ink } from '../../../ui/ink';
import { Label } from '../../../ui/Label';
import { Labelled } from '../../../ui/Labelled';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAnswer } from '../../../ui/useAnswer';
import { activityText, fmtMinutes, type NameOf, textoPrivacidade, weekAverage, weekdayOf } from '../../familyTexts';
import { textStyles } from '../textStyles';
import { FamilyButton, FamilyCard, ShareBar, type Shown, TimelineRow } from './pieces';
import { RequestRow } from './RequestRow';

/**
 * Caps both the request list and the timeline. Five requests give four rows and the button to the
 * rest; exactly four give no button.
 */
const FIRST = 4;

interface Props extends Shown {
  api: FamilyApi;
  onOpen(request: FamilyRequest): void;
  /**
   * The button under the requests asks for 'pedidos'; the timeline's last row and the card of
   * blocked attempts ask for 'atividade'.
   */
  onTab(tab: 'pedidos' | 'atividade'): void;
}

export function Resumo({ sum, isGuardian, depName, name, api, onOpen, onTab }: Props) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  const { devices, requests, week, blocked_24h: blocked } = sum;
  // With two of three devices applied, the line below tells the progress; with three of three,
  // that the rules are in force. An account without devices gets no line.
  const applied = devices.filter((device) => device.applied).length;
  // `TodayTimeline` loads once per mount, so its key is the last day of the week: when a poll
  // brings a new day, the key changes and the list is loaded afresh. `first` is set just on a
  // guardian's top request, never for a dependent.
  return (
    <>
      <View style={s.pair}>
        <UsedToday today={sum.today} />
        <Now sum={sum} />
      </View>
      {devices.length > 0 && (
        <Text style={x.small}>
          {applied < devices.length
            ? `Aplicando a última mudança · ${applied} de ${counted(devices.length, 'aparelho')}`
            : `Regras aplicadas em ${counted(applied, 'aparelho')}`}
        </Text>
      )}
      {!sum.active && <Text style={[x.strong, x.warning]}>Fez 18 anos: as regras não valem mais.</Text>}

      <Labelled label={`${isGuardian ? 'Pedidos esperando você' : 'Esperando o seu responsável'} · ${requests.length}`}>
        {!requests.length && <Paragraph>Nenhum pedido agora.</Paragraph>}
        {requests.slice(0, FIRST).map((request, place) => (
          <RequestRow key={request.id} {...{ request, sum, depName, name, onOpen }} first={isGuardian && !place} />
        ))}
        {requests.length > FIRST && <FamilyButton label="Ver todos os pedidos" onPress={() => onTab('pedidos')} />}
      </Labelled>

      <TodayTimeline key={week.at(-1)?.day} api={api} user={sum.user} name={name} onMore={() => onTab('atividade')} />

      <FamilyCard>
        <Text style={x.strong}>Tempo na semana</Text>
        <Text style={x.small}>média {fmtMinutes(weekAverage(week))} por dia · soma dos aparelhos</Text>
        <WeekBars week={week} limit={sum.rules.daily_limit_min} />
      </FamilyCard>
      {blocked > 0 && (
        <Pressable role="button" onPress={() => onTab('atividade')}>
          <FamilyCard>
            <View style={x.row}>
              <Icon n="shield" s={18} c={ink(t.wa, t)} />
              <Text style={[x.body, x.fill]}>
                {counted(blocked, 'tentativa bloqueada', 'tentativas bloqueadas')} nas últimas 24 h
              </Text>
              <Icon n="chevR" s={18} c={t.mf} />
            </View>
          </FamilyCard>
        </Pressable>
      )}
      <Text style={x.small}>{textoPrivacidade(isGuardian, depName)}</Text>
    </>
  );
}

/**
 * The figure takes the danger colour from the lock's reason, the bar from the share.
 */
function UsedToday({ today: { used_min, limit_min, lock } }: Pick<DependentSummary, 'today'>) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  // 90 of 120 minutes give 0.75 and "75%"; 150 of 120 are capped at 1, which keeps the bar inside
  // its track and makes the test `share === 1` work. A limit of 0 means none: the division then
  // gives no usable number, so the bar must stay behind the check `limit_min > 0`.
  const share = Math.min(1, used_min / limit_min);
  return (
    <FamilyCard style={x.fill}>
      <Label>Uso hoje</Label>
      <Text style={[s.large, lock.reason === 'limit' && x.danger]}>{fmtMinutes(used_min)}</Text>
      {limit_min > 0 && <ShareBar share={share} danger={share === 1} label={`${Math.round(share * 100)}% do limite`} />}
      <Text style={x.small}>{limit_min > 0 ? `limite ${fmtMinutes(limit_min)}` : 'sem limite'}</Text>
    </FamilyCard>
  );
}

/**
 * The order matters: a lock for rest or for the limit is named even while a device is online.
 * Another reason, or none, falls through to presence.
 */
function stateOf(lock: string | undefined, isOnline: boolean): [IconName, string] {
  if (lock === 'rest') return ['moon', 'descanso'];
  if (lock === 'limit') return ['lock', 'tempo acabou'];
  return isOnline ? ['screen', 'em uso'] : ['clock', 'fora do app'];
}

function Now({ sum: { today, devices, rules } }: Pick<Shown, 'sum'>) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // With several devices online, the first in the list gives its label to the card. Without one,
  // or when its label is empty, the rest hours stand there instead.
  const online = devices.find((device) => device.online);
  // The icon turns to the `ok` colour just when a device is online and no lock has a reason, so
  // "em uso" alone doesn't decide it.
  const [icon, state] = stateOf(today.lock.reason, !!online);
  return (
    <FamilyCard style={x.fill}>
      <Label>Agora</Label>
      <View style={[x.row, s.state]}>
        <Icon n={icon} s={20} c={online && !today.lock.reason ? t.ok : t.mf} />
        <Text style={[x.strong, x.fill]}>{state}</Text>
      </View>
      <Text numberOfLines={2} style={x.small}>
        {online?.label || (rules.rest_on ? `descanso ${rules.rest_start}–${rules.rest_end}` : 'sem descanso')}
      </Text>
    </FamilyCard>
  );
}

function TodayTimeline({ api, user, name, onMore }: { api: FamilyApi; user: string; name: NameOf; onMore(): void }) {
  const [x, t] = [useStyles(textStyles), useTheme()];
  // Until there is an answer, both lists are empty. The hooks have to stay above the early return,
  // since React needs them in the same order on each render.
  const { timeline = [], rooms = [] } = useAnswer(() => api.activity(user)).value ?? {};
  // An empty timeline hides the whole section, rooms included. Below, rooms without an id are
  // dropped before the cut to two, so that they take no place from the others.
  if (!timeline.length) return null;
  return (
    <Labelled label="Hoje">
      <FamilyCard rows>
        {timeline.slice(0, FIRST).map((entry, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list is loaded once
          <TimelineRow key={place} time={hhmm(entry.at)} kind={entry.kind} text={activityText(entry, name)} />
        ))}
        {rooms
          .filter(({ room }) => room)
          .slice(0, 2)
          .map(({ room, name: channel, min }) => (
            <TimelineRow key={room} kind="room" text={`${fmtMinutes(min)} em #${channel || room}`} />
          ))}
        <Pressable role="button" onPress={onMore} style={({ pressed }) => [x.listRow, pressed && x.pressed]}>
          <Text style={[x.strong, x.centred, { color: t.prt }]}>Ver toda a atividade</Text>
        </Pressable>
      </FamilyCard>
    </Labelled>
  );
}

function WeekBars({ week, limit = 0 }: { week: UsageDay[]; limit?: number }) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  // The tallest bar is measured against the limit or the busiest day, whichever is more. With a
  // limit of 120, days of 60 and 180 minutes fill 33% and 100%; with a limit of 240, the 180 fill
  // 75%. The 1 prevents a division by zero in a week without use or limit.
  const scale = Math.max(limit, 1, ...week.map(({ min }) => min));
  // A day that exactly meets the limit already counts as over. Zero minutes show as a dash, while
  // the label for screen readers still gives the formatted time.
  return (
    <View style={s.week}>
      {week.map((day) => (
        <View key={day.day} role="img" aria-label={`${weekdayOf(day)}: ${fmtMinutes(day.min)}`} style={s.day}>
          <Text numberOfLines={1} style={[x.small, s.minutes]}>
            {day.min ? fmtMinutes(day.min) : '–'}
          </Text>
          <View style={s.box}>
            <View style={[s.bar, limit > 0 && day.min >= limit && s.over, { height: `${(day.min / scale) * 100}%` }]} />
          </View>
          <Text style={x.small}>{weekdayOf(day)}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * The fixed height of `box` is what the bars' percentages refer to: 50% is 42 of 84. `flex-end`
 * lets them grow from the bottom, and the hidden overflow cuts them to the rounded corners.
 */
const makeStyles = styles((t) => ({
  pair: { flexDirection: 'row', gap: 12 },
  large: { fontFamily: t.display, fontSize: 28, lineHeight: 34, fontWeight: '700', color: t.fg },
  state: { minHeight: 34, gap: 8 },
  week: { flexDirection: 'row', gap: 2, marginTop: 4 },
  day: { flex: 1, alignItems: 'center', gap: 4 },
  minutes: { fontSize: 11 },
  box: {
    justifyContent: 'flex-end',
    width: '70%',
    maxWidth: 44,
    height: 84,
    borderRadius: 6,
    backgroundColor: t.sec,
    overflow: 'hidden',
  },
  bar: { backgroundColor: t.pr },
  over: { backgroundColor: t.de },
}));
