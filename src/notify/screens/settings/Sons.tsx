/*
 * Shows and edits the account's sound preferences: presets, master switch and volume, a sound for
 * each event, and the uploaded sounds. Plain changes go through `save`, which shows them before
 * they are stored, while uploads and removals call the session within `run`. `preview` plays a
 * sound at the volume that the preferences give it. `picking` holds the event whose sound is being
 * chosen, and `PickSound` is open as long as it is set. `busy` is shared by both upload buttons,
 * so neither can be pressed during an upload.
 */
import { Fragment, useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext, SheetProps } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { ignore } from '../../../base/ignore';
import { Botao } from '../../../ui/Botao';
import { Chip, ChipRow } from '../../../ui/Chip';
import { Group, Head, Hint, Note, Row, Toggle } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { Panel } from '../../../ui/Panel';
import { SettingsScreen, useRun } from '../../../ui/settings/SettingsScreen';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useClock } from '../../../ui/useClock';
import { useSession } from '../../../ui/useSession';
import { dndLabel } from '../../prefs';
import { escolherArquivoDeSom, esquecerSom, tocarSom } from '../../services/player';
import { soundName, soundSize, withEventSound } from '../../settings';
import {
  applySoundPreset,
  getSoundPreset,
  matchSoundPreset,
  restoreSoundDefaults,
  SOUND_PRESETS,
} from '../../soundPresets';
import {
  CUSTOM_SOUND_MAX_BYTES,
  CUSTOM_SOUND_MAX_COUNT,
  CUSTOM_SOUND_MAX_SECONDS,
  customSoundError,
  type EventSound,
} from '../../sounds';
import { SOUND_EVENTS, type SoundEvent, type SoundEventRow } from '../../soundTables';
import { EventSoundRow } from './EventSoundRow';
import { PickSound } from './PickSound';
import { Volume } from './steppers';
import { failedTo, usePrefs } from './usePrefs';

/**
 * A `Set` keeps the order of first appearance, so the groups follow the table, each of them once
 * even if its events aren't next to each other.
 */
const GROUPS = [...new Set(SOUND_EVENTS.map(({ group }) => group))];

/**
 * The numbers follow the constants, but the file formats are plain text and must be kept in step
 * by hand.
 */
const LIMITS = `Até ${soundSize({ size: CUSTOM_SOUND_MAX_BYTES })} e ${CUSTOM_SOUND_MAX_SECONDS} s; mp3, ogg, wav, webm ou m4a. Até ${CUSTOM_SOUND_MAX_COUNT} sons.`;

/** What the app plays while it is open, on all of the account's devices. */
export function SonsScreen({ app, open, onClose }: SheetProps) {
  return (
    <Panel label="Sons" open={open} onClose={onClose}>
      <SettingsScreen title="Sons" onBack={onClose}>
        <Sons app={app} />
      </SettingsScreen>
    </Panel>
  );
}

export function Sons({ app: { session } }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const run = useRun();
  const notify = useSession(session, (of) => of.notifyPrefs());
  const stored = useSession(session, (of) => of.soundPrefs());
  const [prefs, save] = usePrefs(stored, (change) => session.setSoundPrefs(change));
  const [picking, setPicking] = useState<SoundEventRow>();
  const [busy, setBusy] = useState(false);
  // Do not disturb belongs to the notification preferences, which is why this screen reads them
  // too. The clock lets the warning come and go with time, without a change to the preferences.
  const silence = dndLabel(notify, new Date(useClock(MINUTE)));
  // Worked out from `prefs` on each render, unsaved changes included. Without a match the heading
  // says "Personalizado" and no chip is lit.
  const preset = getSoundPreset(matchSoundPreset(prefs));

  // Two percentages make one factor from 0 to 1: a general volume of 80 and an event volume of 50
  // give 80 * 50 / 10,000 = 0.4. Without an event the second counts as 100, which gives 0.8. The
  // sound is passed in because one chosen just now isn't in this render's `prefs` yet.
  const preview = (sound: string, event?: SoundEvent) =>
    tocarSom(sound, (prefs.volume * (event ? prefs.events[event].volume : 100)) / 10_000, session);
  // Changes one event on top of `old`, so that quick changes to several events build on each
  // other.
  const setEvent = (event: SoundEvent, change: Partial<EventSound>) =>
    save((old) => withEventSound(old, event, change));
  // With the app closed, notifications follow a sound flag of their own, which the master switch sets too.
  const playSounds = async (on: boolean) => {
    // The second record is written only if the first was saved, so a failed switch leaves the
    // notifications' flag alone.
    if (await save((old) => ({ ...old, on }))) ignore(session.setNotifyPrefs((old) => ({ ...old, sound: on })));
  };
  // With an event, the new sound is also assigned to it and the event switched on; without one, it
  // is only uploaded.
  const upload = (event?: SoundEvent) =>
    run(async () => {
      const file = await escolherArquivoDeSom();
      // No file was chosen: stop here, with `busy` still unset.
      if (!file) return;
      // Checked before the upload, so a refused file isn't sent at all. The reason is thrown for
      // `run` to handle.
      const refusal = customSoundError(file, prefs.custom.length);
      if (refusal) throw new Error(refusal);
      // Set right before the `try`, so that `finally` resets it however the upload ends.
      setBusy(true);
      try {
        const { mxc } = await session.uploadCustomSound(file.blob, file.name);
        // Must wait for the upload, which yields the `mxc`. It goes to the session and not through
        // `save`, which would start another `run` inside this one and word the failure as one of
        // saving.
        if (event) await session.setSoundPrefs((old) => withEventSound(old, event, { on: true, sound: mxc }));
        preview(mxc, event);
      } catch (failure) {
        // This call throws again, so nothing after the `try` would run, but `finally` still does.
        failedTo('Não deu para enviar: ')(failure);
      } finally {
        setBusy(false);
      }
    });
  // `failedTo` is the second argument of `then`, so it words only a failed removal. `esquecerSom`
  // runs after a successful one; a sound that couldn't be removed isn't touched.
  const remove = (mxc: string) =>
    run(() => session.removeCustomSound(mxc).then(() => esquecerSom(mxc), failedTo('Não deu para remover: ')));

  return (
    <>
      <Head>Preset: {preset?.label ?? 'Personalizado'}</Head>
      <Group>
        <ChipRow toggles>
          {SOUND_PRESETS.map(({ id, label, text, sample }) => (
            <Chip
              key={id}
              toggle
              label={label}
              name={`Preset ${label}. ${text}`}
              on={id === preset?.id}
              onPress={() => Promise.all([save((old) => applySoundPreset(old, id)), preview(sample)])}
            />
          ))}
        </ChipRow>
      </Group>
      {prefs.on && !!silence && (
        <View role="alert" aria-live="assertive" collapsable={false} style={s.apart}>
          <Group>
            <Row
              lead={<Icon n="moon" s={20} c={t.wa} />}
              title="Sons calados agora"
              hint={`${silence}. Mude em Você › Notificações.`}
            />
          </Group>
        </View>
      )}

      <View style={s.apart}>
        <Group>
          <Toggle
            title="Tocar sons"
            hint="Com o app aberto. Com o app fechado, o aviso toca o som do aparelho."
            on={prefs.on}
            onChange={() => playSounds(!prefs.on)}
          />
          {prefs.on && (
            <Row column hint="Volume geral">
              <Volume
                label="Volume geral"
                value={prefs.volume}
                onChange={(volume) => save((old) => ({ ...old, volume }))}
              />
            </Row>
          )}
        </Group>
      </View>
      <Hint>Vale em todos os seus aparelhos. O mudo do aparelho também cala os sons.</Hint>

      {prefs.on &&
        GROUPS.map((name) => (
          <Fragment key={name}>
            <Head>{name}</Head>
            <Group>
              {SOUND_EVENTS.filter(({ group }) => group === name).map((event) => (
                <EventSoundRow
                  key={event.k}
                  event={event}
                  value={prefs.events[event.k]}
                  name={soundName(prefs, prefs.events[event.k].sound)}
                  onChange={(change) => setEvent(event.k, change)}
                  onPick={() => setPicking(event)}
                  onTest={() => preview(prefs.events[event.k].sound, event.k)}
                />
              ))}
            </Group>
          </Fragment>
        ))}

      <Head>Seus sons</Head>
      <Group>
        {!prefs.custom.length && <Row hint="Nenhum ainda. Envie um áudio curto para usar em qualquer acontecimento." />}
        {prefs.custom.map((own) => (
          <Row
            key={own.mxc}
            lead={<IconBtn soft n="play" label={`Ouvir ${own.name}`} onPress={() => preview(own.mxc)} />}
          >
            <View style={s.words}>
              <Text numberOfLines={1} style={s.name}>
                {own.name}
              </Text>
              <Note>{soundSize(own)}</Note>
            </View>
            <IconBtn n="trash" color={t.de} label={`Remover ${own.name}`} onPress={() => remove(own.mxc)} />
          </Row>
        ))}
        <Row column>
          <Botao
            icon="plus"
            label={busy ? 'Enviando…' : 'Enviar um som'}
            disabled={busy || prefs.custom.length >= CUSTOM_SOUND_MAX_COUNT}
            onPress={() => upload()}
          />
        </Row>
      </Group>
      <Hint>{LIMITS}</Hint>

      <View style={s.foot}>
        <Botao label="Voltar ao padrão" onPress={() => save(restoreSoundDefaults)} />
        <Note>Seus sons enviados continuam guardados.</Note>
      </View>

      {picking && (
        <PickSound
          prefs={prefs}
          event={picking}
          busy={busy}
          onClose={() => setPicking(undefined)}
          onPick={(sound) => Promise.all([setEvent(picking.k, { sound }), preview(sound, picking.k)])}
          onUpload={() => {
            setPicking(undefined);
            // `picking` is still the event here: the line above changes it for the next render,
            // not for this closure.
            upload(picking.k);
          }}
        />
      )}
    </>
  );
}

const makeStyles = styles((t) => ({
  apart: { marginTop: 16 },
  words: { flex: 1 },
  name: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  foot: { alignItems: 'center', gap: 8, marginTop: 24, paddingHorizontal: 16 },
}));
