/*
 * Shows and edits the account's notification preferences: do not disturb, daily quiet hours, the
 * kinds to be told of and how much a preview reveals. The stored record comes from the session,
 * `usePrefs` lays the unsaved changes over it, and `save` sends each change back through
 * `session.setNotifyPrefs`. The controls hand `save` a function from the old record to the new
 * one, so a change to one field leaves the others as they are. The sound preferences are only read
 * here, for the row that opens their own screen.
 */
import { Text, View } from 'react-native';
import type { AppContext, SheetProps } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { Btn, Segmented } from '../../../ui/form/controls';
import { Group, Head, Hint, NavRow, Note, Row, Toggle } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import { Panel } from '../../../ui/Panel';
import { Pills } from '../../../ui/Pill';
import { SettingsScreen } from '../../../ui/settings/SettingsScreen';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useClock } from '../../../ui/useClock';
import { useSession } from '../../../ui/useSession';
import { dndHolds, dndLabel, dndOptions, inDnd, NOTIFY_KINDS, type QuietHours } from '../../prefs';
import { PermissionCard } from './PermissionCard';
import { TimeStepper } from './steppers';
import { usePrefs } from './usePrefs';

/**
 * `as const` keeps each `v` a literal type instead of a plain string, so that the chosen value
 * fits the `preview` field. The hint of the chosen entry is shown under the control.
 */
const PREVIEWS = [
  {
    v: 'full',
    label: 'Tudo',
    hint: 'Mostra quem mandou e o texto. Em conversa cifrada, o texto só aparece se este aparelho decifrou.',
  },
  { v: 'name', label: 'Só quem mandou', hint: 'Mostra só quem mandou, sem o texto.' },
  { v: 'none', label: 'Nada', hint: 'Mostra só "Nova notificação", sem nome nem texto.' },
] as const;

/** When and how the account is told of what happens, on all of its devices. */
export function NotificacoesScreen({ app, open, onClose, onSounds }: SheetProps & { onSounds(): void }) {
  return (
    <Panel label="Notificações" open={open} onClose={onClose}>
      <SettingsScreen title="Notificações" onBack={onClose}>
        <Notificacoes app={app} onSounds={onSounds} />
      </SettingsScreen>
    </Panel>
  );
}

export function Notificacoes({ app: { session }, onSounds }: { app: AppContext; onSounds(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // One moment for the whole render, so that the status, the quiet hours hint and the end times
  // behind the buttons agree. The clock moves it on by the minute; without that, the status would
  // stay on screen after its time had passed.
  const now = new Date(useClock(MINUTE));
  const sounds = useSession(session, (of) => of.soundPrefs());
  const stored = useSession(session, (of) => of.notifyPrefs());
  // Draw from `prefs`, not from `stored`: only `prefs` has the changes still being saved, and a
  // switch drawn from `stored` would lag behind the tap.
  const [prefs, save] = usePrefs(stored, (change) => session.setNotifyPrefs(change));
  const { quiet, kinds, preview } = prefs;
  const status = dndLabel(prefs, now);
  // Decides on the button that turns do not disturb off. `status` isn't enough for that, because
  // the button only resets `dndUntil`, while the quiet hours have a switch of their own.
  const isDnd = dndHolds(prefs, now);
  // Replaces the end time, so a second choice doesn't add to the first. 0 ends do not disturb at
  // once.
  const setDnd = (dndUntil: number) => save((old) => ({ ...old, dndUntil }));
  // Merges one level deeper, because `quiet` is a record within the record: `{ from }` alone in
  // its place would lose `to` and `on`. Callers pass finished values, such as `on: !quiet.on`
  // worked out before the call. Negating `old.quiet.on` inside the function would break the rule
  // for a `Change`: applied to a record that has the change already, it would flip the switch
  // back. The switches for the kinds follow the same rule.
  const setQuiet = (change: Partial<QuietHours>) => save((old) => ({ ...old, quiet: { ...old.quiet, ...change } }));

  return (
    <>
      <PermissionCard />
      <Head>Não perturbe</Head>
      <Group>
        <Row column>
          <View style={s.line}>
            <Icon n="moon" s={20} c={status ? t.prt : t.mf} />
            <Text accessibilityLiveRegion="polite" style={[s.status, !!status && s.bold]}>
              {status || 'Desligado. As notificações chegam normalmente.'}
            </Text>
            {isDnd && <Btn small label="Desligar" name="Desligar não perturbe" onPress={() => setDnd(0)} />}
          </View>
          <Pills>
            {dndOptions(now).map(({ label, until }) => (
              <Btn
                key={label}
                small
                label={label}
                name={`Não perturbe ${label.toLowerCase()}`}
                onPress={() => setDnd(until)}
              />
            ))}
          </Pills>
        </Row>
      </Group>
      <Hint>Vale em todos os seus aparelhos. As mensagens continuam chegando; só não aparecem avisos.</Hint>

      <Head>Horário de silêncio</Head>
      <Group>
        <Toggle
          title="Silenciar todo dia"
          hint={!isDnd && inDnd(prefs, now) ? 'Em silêncio agora.' : 'Na hora deste aparelho.'}
          on={quiet.on}
          onChange={() => setQuiet({ on: !quiet.on })}
        />
        {quiet.on && (
          <Row>
            <TimeStepper label="Das" value={quiet.from} onChange={(from) => setQuiet({ from })} />
            <TimeStepper label="Até" value={quiet.to} onChange={(to) => setQuiet({ to })} />
          </Row>
        )}
      </Group>

      <Head>Avisar sobre</Head>
      <Group>
        {NOTIFY_KINDS.map(({ k, label, text }) => (
          <Toggle
            key={k}
            title={label}
            hint={text}
            on={kinds[k]}
            onChange={() => save((old) => ({ ...old, kinds: { ...old.kinds, [k]: !kinds[k] } }))}
          />
        ))}
      </Group>
      <Hint>Canal silenciado não avisa; canal em "só menções" só avisa menções. Isso fica no menu de cada canal.</Hint>

      <Head>Prévia</Head>
      <Group>
        <Row column>
          <Segmented
            label="Prévia"
            lines={2}
            value={preview}
            options={PREVIEWS}
            onChange={(chosen) => save((old) => ({ ...old, preview: chosen }))}
          />
          <Note>{PREVIEWS.find(({ v }) => v === preview)?.hint}</Note>
        </Row>
      </Group>

      <View style={s.apart}>
        <Group>
          <NavRow
            icon="volume"
            title="Tocar som"
            name={`Tocar som: ${sounds.on ? 'ligado' : 'desligado'}. Abrir Sons`}
            hint="Um som para cada acontecimento, com o app aberto. Com ele fechado, o som do aparelho."
            hintLines={4}
            detail={sounds.on ? `${sounds.volume}%` : 'Desligado'}
            onPress={onSounds}
          />
        </Group>
      </View>
    </>
  );
}

const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 34 },
  status: { flex: 1, fontFamily: t.font, fontSize: 14.5, color: t.fg },
  bold: { fontWeight: '700' },
  apart: { marginTop: 20 },
}));
