/*
 * Shows a guardian how a dependent used the app: time spent, a timeline, the rooms and the
 * devices. Atividade holds the chosen period and takes the devices from the summary it is given,
 * so that list doesn't change with the period. InRange loads the figures for the period and passes
 * the rooms on to Rooms.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { ActivityRange, FamilyApi, FamilyDevice, RoomUsage } from '../../../api/family';
import { shortDate } from '../../../base/calendar';
import { hhmm } from '../../../base/dates';
import { counted } from '../../../base/strings';
import { Answered } from '../../../ui/Answered';
import { Segmented } from '../../../ui/form/controls';
import { Icon } from '../../../ui/Icon';
import { Labelled } from '../../../ui/Labelled';
import { useStyles, useTheme } from '../../../ui/theme';
import { useAnswer } from '../../../ui/useAnswer';
import { activityText, familyWhen, fmtMinutes } from '../../familyTexts';
import { TagChip } from '../TagChip';
import { textStyles } from '../textStyles';
import { CardRow, FamilyCard, NoRows, ShareBar, type Shown, TimelineRow } from './pieces';

/**
 * The v values go to the API unchanged as the range. "as const" keeps them as literal types, which
 * lets them fit ActivityRange.
 */
const RANGES = [
  { v: 'today', label: 'Hoje' },
  { v: 'yesterday', label: 'Ontem' },
  { v: 'week', label: '7 dias' },
] as const;

type Props = Shown & { api: FamilyApi };

export function Atividade(props: Props) {
  const x = useStyles(textStyles);
  const [range, setRange] = useState<ActivityRange>('today');
  // The last day of week is part of the key of InRange, next to the range. When either changes,
  // InRange mounts again and loads anew, so after midnight "today" doesn't keep the figures of the
  // day before once the summary has moved on. An empty week only leaves that part undefined.
  const { devices, week } = props.sum;
  return (
    <>
      <Segmented label="Período" value={range} options={RANGES} onChange={setRange} />
      <InRange key={`${range} ${week.at(-1)?.day}`} range={range} {...props} />
      <Labelled label="Aparelhos">
        <FamilyCard rows>
          {!devices.length && <NoRows text="Nenhum aparelho mandou sinal ainda." />}
          {devices.map((device) => (
            <DeviceRow key={device.device} device={device} />
          ))}
        </FamilyCard>
      </Labelled>
      <Text style={x.small}>
        Mostra onde e por quanto tempo, os pedidos e o que foi bloqueado. Não mostra o texto das mensagens do Vorla, o
        áudio das chamadas nem a localização. As conversas em outras redes IRC ficam na aba Externas.
      </Text>
    </>
  );
}

function InRange({ api, sum, name, range }: Props & { range: ActivityRange }) {
  const x = useStyles(textStyles);
  // Seven days need the date of each entry; within a single day the time is enough.
  const when = range === 'week' ? shortDate : hhmm;
  // The request takes its range from the props at mount and relies on the key set by the parent
  // for a new period. The count of blocked items is left out when it is 0.
  return (
    <Answered answer={useAnswer(() => api.activity(sum.user, range))}>
      {({ used_min, blocked, timeline, rooms }) => (
        <>
          <Text style={x.body}>
            Uso aproximado: <Text style={x.bold}>{fmtMinutes(used_min)}</Text>
            {blocked > 0 && ` · ${counted(blocked, 'bloqueada')}`}
          </Text>
          <Labelled label="Linha do tempo">
            <FamilyCard rows>
              {!timeline.length && <NoRows text="Nada neste período." />}
              {timeline.map((entry, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list is loaded once
                <TimelineRow key={place} time={when(entry.at)} kind={entry.kind} text={activityText(entry, name)} />
              ))}
            </FamilyCard>
          </Labelled>
          <Labelled label="Onde passou o tempo">
            <Rooms rooms={rooms} />
          </Labelled>
        </>
      )}
    </Answered>
  );
}

/**
 * An entry with an empty room stands for conversations and other screens together. A room without
 * a name is shown by its id.
 */
function Rooms({ rooms }: { rooms: RoomUsage[] }) {
  const x = useStyles(textStyles);
  // The longest time fills the bar: with 30 and 15 minutes the shares are 1 and 0.5. The 1 keeps
  // the divisor above zero when all times are 0, and gives a finite number for an empty list,
  // where Math.max alone would return -Infinity.
  const most = Math.max(1, ...rooms.map(({ min }) => min));
  return (
    <FamilyCard rows>
      {!rooms.length && <NoRows text="Sem uso neste período." />}
      {rooms.map(({ room, name, min }) => (
        <View key={room} style={[x.listRow, { gap: 6 }]}>
          <View style={x.row}>
            <Text numberOfLines={1} style={[x.body, x.fill, !!room && x.mono]}>
              {room ? `#${name || room}` : 'Conversas e outras telas'}
            </Text>
            <Text style={x.strong}>{fmtMinutes(min)}</Text>
          </View>
          <ShareBar share={min / most} />
        </View>
      ))}
    </FamilyCard>
  );
}

/**
 * Falls back to the device's id when it has no label. The last sighting is shown only while the
 * device is offline, and the tag tells whether the rules have been applied there yet.
 */
function DeviceRow({ device: { device, label, online, applied, last_seen, today_min } }: { device: FamilyDevice }) {
  const [x, t] = [useStyles(textStyles), useTheme()];
  return (
    <CardRow
      lead={<Icon n="screen" s={20} c={online ? t.ok : t.mf} />}
      end={<TagChip text={applied ? 'regras aplicadas' : 'aplicando…'} />}
    >
      <Text numberOfLines={1} style={x.strong}>
        {label || device}
      </Text>
      <Text style={x.small}>
        {online ? 'em uso agora' : `visto ${familyWhen(last_seen)}`} · {fmtMinutes(today_min)} hoje
      </Text>
    </CardRow>
  );
}
