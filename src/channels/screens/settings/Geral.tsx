/*
 * Edits a channel's pictures, topic, live state, minimum age, time zone and official language. The
 * topic is a local draft written with its own button, while the other controls write as soon as
 * they are used. Time zone and language share one picker sheet, and the state saying which of them
 * is open also selects the options, the current value and the field to write. Pictures are picked,
 * uploaded and then released in a separate block.
 */
import { useState } from 'react';
import { Image, View } from 'react-native';
import { pickAttachment } from '../../../media/services/pickMedia';
import { release } from '../../../platform/files/tempFiles';
import { LANGUAGE_NAMES } from '../../../session/channel/languages';
import { nickColor } from '../../../text/nickColor';
import { ChanBadge } from '../../../ui/ChanBadge';
import { Btn, Segmented } from '../../../ui/form/controls';
import { Group, Head, NavRow, Note, Row, Toggle } from '../../../ui/form/rows';
import { Line } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { styles, useStyles } from '../../../ui/theme';
import { useThumb } from '../../../ui/useThumb';
import { topicExcess } from '../../creation';
import { MIN_AGE_CHOICES, timezones } from '../../settings';
import { TopicField } from '../TopicField';
import { Choice } from './Choice';
import { flipped, type SectionProps } from './parts';

/**
 * Only for display; the stored value keeps its underscores. America/Port_of_Spain reads as
 * "America/Port of Spain", which takes replacing each underscore and not just the first.
 */
const zoneLabel = (zone: string): string => zone.replaceAll('_', ' ');

/**
 * The two keys must match the room's field names and the fields setChannelLocale takes, because
 * one key is used for both reading and writing. In each list the first option has an empty value
 * and stands for no setting.
 */
const localeChoices = () =>
  ({
    timezone: {
      title: 'Fuso horário',
      saved: 'Fuso horário salvo',
      options: [['', 'Fuso de cada pessoa'], ...timezones().map((zone) => [zone, zoneLabel(zone)] as const)],
    },
    language: {
      title: 'Língua oficial',
      saved: 'Língua salva',
      options: [['', 'Sem língua oficial'], ...LANGUAGE_NAMES],
    },
  }) as const;

export function Geral({ app, room }: SectionProps) {
  const { session } = app;
  const { id, live, timezone, language } = room;
  const run = useRun();
  // Copied from the room at mount, so a topic changed by somebody else meanwhile does not
  // overwrite the draft. Saving is possible only while the draft differs from the room's topic and
  // topicExcess reports nothing.
  const [topic, setTopic] = useState(room.topic);
  // The function itself is passed, not its result, so React calls it once per mount and the time
  // zone list is not rebuilt at each keystroke in the topic.
  const [choices] = useState(localeChoices);
  // Undefined means that no sheet is open. Clearing it unmounts the sheet, and the search text
  // goes with it.
  const [choosing, setChoosing] = useState<keyof typeof choices>();
  // The label in the success text is looked up among the same choices the control offers. A
  // channel without a minimum age is shown as 13, though nothing is written until a choice is
  // made.
  const setAge = (age: number) =>
    run(() => session.setMinAge(id, age), `Idade mínima: ${MIN_AGE_CHOICES.find(({ v }) => v === age)?.label}`);
  return (
    <>
      <Head>Foto e capa</Head>
      <Images app={app} room={room} />

      <Head>Tópico</Head>
      <Group>
        <Row column hint="Aceita a formatação do mIRC (negrito, cores). Aparece no topo do canal.">
          <TopicField value={topic} onChange={setTopic} empty="Sem tópico" />
          <Line end>
            <Btn
              small
              kind="p"
              label="Salvar"
              disabled={topic === room.topic || !!topicExcess(topic)}
              onPress={() => run(() => session.setTopic(id, topic), 'Tópico salvo')}
            />
          </Line>
        </Row>
      </Group>

      <Head>Canal</Head>
      <Group>
        <Toggle
          title="Canal ao vivo"
          hint="Quem estava offline não vê o que foi dito nesse tempo, e quem entra só vê dali em diante. O que já foi lido continua."
          on={live}
          onChange={() => run(() => session.setLiveChannel(id, !live), flipped('Canal ao vivo', live))}
        />
        <Row column title="Idade mínima" hint="Aparece no topo do canal e em Descobrir.">
          <Segmented
            label="Idade mínima"
            lines={2}
            options={MIN_AGE_CHOICES}
            value={session.minAge(id) || 13}
            onChange={setAge}
          />
        </Row>
        <NavRow
          title="Fuso horário"
          hint="Vale para os horários dos eventos."
          detail={timezone ? zoneLabel(timezone) : 'de cada pessoa'}
          onPress={() => setChoosing('timezone')}
        />
        <NavRow
          title="Língua oficial"
          hint="Aparece nas informações do canal e em Descobrir."
          detail={language ? (LANGUAGE_NAMES.get(language) ?? language) : 'nenhuma'}
          onPress={() => setChoosing('language')}
        />
      </Group>
      {choosing && (
        <Choice
          {...choices[choosing]}
          current={room[choosing] ?? ''}
          onClose={() => setChoosing(undefined)}
          onPick={(value) => {
            // The sheet closes before the write instead of waiting for it. The next line can still
            // use choosing, because the handler holds the value from its own render, which this
            // call does not alter.
            setChoosing(undefined);
            // The empty option is sent as undefined. Picking "Sem língua oficial" writes {
            // language: undefined }, while picking a zone writes { timezone: zone }. The computed
            // key keeps the other setting out of the call.
            run(() => session.setChannelLocale(id, { [choosing]: value || undefined }), choices[choosing].saved);
          }}
        />
      )}
    </>
  );
}

/**
 * The banner always has a background colour derived from the channel's name, which is what shows
 * when there is no cover picture. Calling either setter without a blob is how a picture is taken
 * away.
 */
function Images({ app: { session }, room: { id, name, avatar, cover } }: SectionProps) {
  const s = useStyles(makeStyles);
  const run = useRun();
  const picture = useThumb(session, cover, 800, 220);
  // The setter is chosen by name, so photo and cover share the same steps of picking, writing and
  // releasing.
  const pick = async (write: 'setChannelPhoto' | 'setChannelCover', okText: string) => {
    // A failure to pick is handed to run as a rejected action, so it is reported the same way as a
    // failed write. The catch then yields undefined, which ends the function at the next line,
    // just as when nothing was picked.
    const picked = await pickAttachment('photo').catch((failure) => void run(() => Promise.reject(failure)));
    if (!picked) return;
    await run(() => session[write](id, picked.blob), okText);
    // Stays behind the awaited write, so the temporary file is not dropped while its content is
    // still being sent.
    release(picked.uri);
  };
  return (
    <Group>
      <View style={[s.banner, { backgroundColor: nickColor(name) }]}>
        {picture && <Image aria-label="Capa do canal" source={{ uri: picture }} style={s.cover} />}
        <View style={s.badge}>
          <ChanBadge name={name} avatar={avatar} session={session} size={54} />
        </View>
      </View>
      <Row column>
        <Line>
          <Btn
            small
            label={avatar ? 'Trocar foto' : 'Pôr foto'}
            onPress={() => pick('setChannelPhoto', 'Foto do canal salva')}
          />
          {!!avatar && (
            <Btn small label="Tirar a foto" onPress={() => run(() => session.setChannelPhoto(id), 'Foto tirada')} />
          )}
          <Btn small label={cover ? 'Trocar capa' : 'Pôr capa'} onPress={() => pick('setChannelCover', 'Capa salva')} />
          {!!cover && (
            <Btn small label="Tirar a capa" onPress={() => run(() => session.setChannelCover(id), 'Capa tirada')} />
          )}
        </Line>
        <Note>
          A capa aparece em Descobrir; a foto, na lista de canais e em Descobrir. PNG, JPG, WebP ou GIF até 5 MB.
        </Note>
      </Row>
    </Group>
  );
}

/**
 * The cover is laid over the whole banner and rendered before the badge, so the badge is drawn on
 * top of it.
 */
const makeStyles = styles((t) => ({
  banner: { alignItems: 'flex-start', justifyContent: 'flex-end', height: 110, padding: 14 },
  cover: { position: 'absolute', inset: 0 },
  badge: { borderWidth: 2, borderColor: t.card, borderRadius: 18, backgroundColor: t.card },
}));
