import { type ReactNode, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { Scrap, ScrapWall } from '../../../api/people';
import type { AppContext } from '../../../app/context';
import { accepted } from '../../../base/checked';
import { counted } from '../../../base/strings';
import { ago } from '../../../social/postView';
import { useName } from '../../../social/services/useName';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { fontOf } from '../../../ui/font';
import { Label } from '../../../ui/Label';
import { Outcome } from '../../../ui/Outcome';
import { Pill, Pills } from '../../../ui/Pill';
import { Field } from '../../../ui/settings/controls';
import { Note } from '../../../ui/settings/rows';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { useTyped } from '../../../ui/useKept';
import { Waiting } from '../../../ui/Waiting';
import { checkScrap, SCRAP_MAX } from '../../profile';
import { canRemoveScrap, canReportScrap, SCRAP_REPORT_REASONS, scrapComposer } from '../../scraps';

interface Props {
  app: AppContext;
  owner: string;
  /** The wall is reloaded each time it comes into sight. */
  isShown: boolean;
  pending: Scrap[];
  reloadPending(): Promise<unknown>;
  /** Another value after each change between the user and the owner: the wall may be open or closed then. */
  round: string;
  onRetry(): void;
}

/**
 * The wall of a profile: what people left on it, those that wait first, and what the user can do there. Its scraps are
 * rows of the profile's own list: a browser measures a virtualized list inside another wrongly once that is scrolled.
 */
export function useWall({ app, owner, isShown, pending, reloadPending, round, onRetry }: Props) {
  const { session, api, nav } = app;
  const s = useStyles(makeStyles);
  const wall = useAnswer(() => api.userScraps(owner), isShown && `${owner} ${round}`);
  const action = useAction();
  const [done, setDone] = useState('');
  /** What became of a scrap that left the wall; it stands where the scrap was, since the head may be out of sight. */
  const [outcome, setOutcome] = useState<{ scrap: Scrap; place: number; text: string }>();
  const [reporting, setReporting] = useState<string>();
  const [touched, setTouched] = useState<string>();
  const me = session.userId;
  const isMine = owner === me;

  const act = (work: () => Promise<unknown>, scrapId?: string) =>
    action.run(async () => {
      setDone('');
      setOutcome(undefined);
      setTouched(scrapId);
      await work();
      await Promise.all([wall.load(), reloadPending()]);
    }, 'Não deu certo. Tente de novo.');
  const tellAt = (scrap: Scrap, text: string) => setOutcome({ scrap, place: scraps.indexOf(scrap), text });
  const bar = async (scrap: Scrap) => {
    await api.blockScrapper(scrap.author);
    await api.rejectScrap(scrap.id);
    tellAt(scrap, 'Bloqueado para recados.');
  };
  const report = (scrap: Scrap, reason: string) => {
    setReporting(undefined);
    act(async () => {
      await api.reportScrap(scrap.id, reason);
      tellAt(scrap, 'Denúncia enviada. O recado saiu do mural.');
    }, scrap.id);
  };
  const clear = () => {
    setDone('');
    setOutcome(undefined);
    action.clear();
  };

  // A refusal stands where it was asked for: the head of a long wall is out of sight.
  const errorAt = (scrapId?: string) => (scrapId === touched ? action.error : '');
  const does = (scrap: Scrap, work: (id: string) => Promise<unknown>) => ({
    disabled: action.busy,
    onPress: () => act(() => work(scrap.id), scrap.id),
  });

  const onWall = (scrap: Scrap) => (
    <View style={s.onWall}>
      <Row app={app} scrap={scrap} error={errorAt(scrap.id)}>
        <Pills>
          {canRemoveScrap(scrap, me) && <Pill label="Remover" {...does(scrap, (id) => api.deleteScrap(id))} />}
          {canReportScrap(scrap, me) && <Pill danger label="Denunciar" onPress={() => setReporting(scrap.id)} />}
        </Pills>
        {reporting === scrap.id && (
          <Pills>
            <Note>Motivo:</Note>
            {SCRAP_REPORT_REASONS.map((reason) => (
              <Pill key={reason} label={reason} disabled={action.busy} onPress={() => report(scrap, reason)} />
            ))}
            <Pill label="Cancelar" onPress={() => setReporting(undefined)} />
          </Pills>
        )}
      </Row>
    </View>
  );
  const waiting = (scrap: Scrap) => (
    <View style={[s.waiting, scrap === pending.at(-1) && s.lastWaiting]}>
      <Row app={app} scrap={scrap} error={errorAt(scrap.id)}>
        <Pills>
          <Pill raised label="Aprovar" {...does(scrap, (id) => api.approveScrap(id))} />
          <Pill raised label="Recusar" {...does(scrap, (id) => api.rejectScrap(id))} />
          <Pill raised danger label="Bloquear" {...does(scrap, () => bar(scrap))} />
        </Pills>
      </Row>
    </View>
  );

  const head = (
    <View role="region" aria-label="Mural de recados">
      <View style={s.head}>
        {isMine ? (
          <View style={s.settings}>
            <Botao
              small
              icon="gear"
              label="Configurar recados"
              name="Configurações de recados"
              onPress={() => nav.push({ k: 'scrapSettings' })}
            />
          </View>
        ) : (
          <Composer
            app={app}
            owner={owner}
            wall={wall.value}
            busy={action.busy}
            act={act}
            onDone={setDone}
            onType={clear}
          />
        )}
        <Outcome error={errorAt()} note={done} />
      </View>
      {pending.length > 0 && (
        <View style={[s.waiting, s.firstWaiting]}>
          <Label>{`Aguardando aprovação (${pending.length})`}</Label>
        </View>
      )}
    </View>
  );
  const foot = () => {
    if (wall.error) return <Failed text="Não deu para carregar os recados." onRetry={onRetry} />;
    if (!wall.value) return <Waiting text="Carregando recados…" />;
    if (wall.value.scraps.length) return;
    return (
      <EmptyList
        text={isMine ? 'Seu mural ainda está vazio.' : 'Nenhum recado no mural ainda. Seja a primeira pessoa.'}
      />
    );
  };
  const waits = new Set(pending.map(({ id }) => id));
  // Deduplicated: what was approved just now may be in both answers.
  const approved = wall.error ? [] : (wall.value?.scraps.filter(({ id }) => !waits.has(id)) ?? []);
  const scraps = [...pending, ...approved];
  const row = (scrap: Scrap) => {
    if (scrap.id === outcome?.scrap.id)
      return (
        <View style={s.onWall}>
          <Outcome note={outcome.text} />
        </View>
      );
    return waits.has(scrap.id) ? waiting(scrap) : onWall(scrap);
  };
  return {
    head,
    scraps: outcome
      ? scraps.filter(({ id }) => id !== outcome.scrap.id).toSpliced(outcome.place, 0, outcome.scrap)
      : scraps,
    row,
    foot: foot(),
    /** Forgets what came of the last change. */
    clear,
  };
}

interface ComposerProps extends Pick<Props, 'app' | 'owner'> {
  wall?: ScrapWall;
  busy: boolean;
  act(work: () => Promise<unknown>): void;
  onDone(text: string): void;
  onType(): void;
}

function Composer({ app: { session, api }, owner, wall, busy, act, onDone, onType }: ComposerProps) {
  const s = useStyles(makeStyles);
  const [typed, setTyped] = useTyped(session, `scrap ${owner}`, '');
  const { canSend, left, over, error, hint } = scrapComposer(typed, wall);
  const send = async () => {
    const { approved } = await api.leaveScrap(owner, accepted(checkScrap(typed)));
    setTyped((now) => (now === typed ? '' : now));
    onDone(approved ? 'Enviado. Já está no mural.' : 'Enviado. Aparece no mural quando for aprovado.');
  };
  return (
    <View style={s.composer}>
      <Field
        multiline
        label="Deixar um recado"
        placeholder={wall?.can_leave === false ? 'Mural fechado para você' : 'Deixe um recado no mural'}
        autoCapitalize="sentences"
        editable={!busy && !!wall?.can_leave}
        value={typed}
        onChangeText={(text) => {
          setTyped(text);
          onType();
        }}
      />
      <View style={s.sending}>
        <View role="group" accessible aria-label={counted(left, 'caractere restante', 'caracteres restantes')}>
          <Note tone={over ? 'de' : 'mf'}>{`${SCRAP_MAX - left}/${SCRAP_MAX}`}</Note>
        </View>
        <Botao
          small
          primary
          label="Enviar"
          name="Enviar recado"
          disabled={!canSend || busy}
          onPress={() => act(send)}
        />
      </View>
      {!!(hint || error) && (
        <Note alert tone={hint ? 'mf' : 'de'}>
          {hint || error}
        </Note>
      )}
    </View>
  );
}

interface RowProps {
  app: AppContext;
  scrap: Scrap;
  error: string;
  children: ReactNode;
}

function Row({ app: { session, nav }, scrap, error, children }: RowProps) {
  const s = useStyles(makeStyles);
  const { author, body, created } = scrap;
  const name = useName(session, author);
  return (
    <View role="article" style={s.row}>
      <Pressable
        role="button"
        aria-label={`Perfil de ${name}`}
        onPress={() => nav.push({ k: 'profile', userId: author })}
        style={s.avatar}
      >
        <Avatar id={author} name={name} size={36} />
      </Pressable>
      <View style={s.said}>
        <Text numberOfLines={1} style={s.name}>
          {name}
          <Text style={s.age}>{`  ${ago(created, session.serverNow())}`}</Text>
        </Text>
        <Text style={s.body}>{body}</Text>
        {children}
        <Outcome error={error} />
      </View>
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    head: { gap: 16, padding: 16 },
    settings: { alignItems: 'flex-end' },
    composer: { gap: 8 },
    sending: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    onWall: { paddingHorizontal: 16, paddingBottom: 16 },
    waiting: { marginHorizontal: 16, paddingHorizontal: 12, paddingBottom: 14, backgroundColor: t.sec },
    firstWaiting: { paddingTop: 12, borderTopLeftRadius: t.radius, borderTopRightRadius: t.radius },
    lastWaiting: { marginBottom: 16, borderBottomLeftRadius: t.radius, borderBottomRightRadius: t.radius },
    row: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
    avatar: { borderRadius: 18 },
    said: { flex: 1, gap: 6 },
    name: f(14.5, { fontWeight: '700' }),
    age: f(12.5, { fontWeight: '400', color: t.mf }),
    body: f(14.5, { marginTop: -3, lineHeight: 21, overflow: 'hidden' }),
  };
});
