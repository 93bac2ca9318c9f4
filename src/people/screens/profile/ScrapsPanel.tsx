import { Pressable, Text, View } from 'react-native';
import type { Scrap } from '../../../api/people';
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
import { Field } from '../../../ui/form/controls';
import { Note } from '../../../ui/form/rows';
import { Label } from '../../../ui/Label';
import { Outcome } from '../../../ui/Outcome';
import { Pill, Pills } from '../../../ui/Pill';
import { styles, useStyles } from '../../../ui/theme';
import { useTyped } from '../../../ui/useKept';
import { Waiting } from '../../../ui/Waiting';
import { checkScrap, SCRAP_MAX } from '../../profile';
import { canRemoveScrap, canReportScrap, SCRAP_REPORT_REASONS, scrapComposer } from '../../scraps';
import type { Wall } from '../../services/useWall';

interface Props {
  app: AppContext;
  owner: string;
  pending: Scrap[];
  wall: Wall;
}

/**
 * What stands above a wall's scraps. These are rows of the profile's own list (`ScrapRow`): a browser measures a
 * virtualized list inside another wrongly once that is scrolled.
 */
export function ScrapsPanel({ app, owner, pending, wall }: Props) {
  const s = useStyles(makeStyles);
  return (
    <View role="region" aria-label="Mural de recados">
      <View style={s.head}>
        {owner === app.session.userId ? (
          <View style={s.settings}>
            <Botao
              small
              icon="gear"
              label="Configurar recados"
              name="Configurações de recados"
              onPress={() => app.nav.push({ k: 'scrapSettings' })}
            />
          </View>
        ) : (
          <Composer app={app} owner={owner} wall={wall} />
        )}
        <Outcome {...wall.outcomeAt()} />
      </View>
      {pending.length > 0 && (
        <View style={[s.waiting, s.firstWaiting]}>
          <Label>{`Aguardando aprovação (${pending.length})`}</Label>
        </View>
      )}
    </View>
  );
}

function Composer({ app: { session, api }, owner, wall }: Omit<Props, 'pending'>) {
  const s = useStyles(makeStyles);
  const [typed, setTyped] = useTyped(session, `scrap ${owner}`, '');
  const { value, busy } = wall;
  const { canSend, left, over, error, hint } = scrapComposer(typed, value);
  const send = async () => {
    const { approved } = await api.leaveScrap(owner, accepted(checkScrap(typed)));
    setTyped((now) => (now === typed ? '' : now));
    wall.tell(approved ? 'Enviado. Já está no mural.' : 'Enviado. Aparece no mural quando for aprovado.');
  };
  return (
    <View style={s.composer}>
      <Field
        multiline
        label="Deixar um recado"
        placeholder={value?.can_leave === false ? 'Mural fechado para você' : 'Deixe um recado no mural'}
        autoCapitalize="sentences"
        editable={!busy && !!value?.can_leave}
        value={typed}
        onChangeText={(text) => {
          setTyped(text);
          wall.clear();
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
          onPress={() => wall.act(send)}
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
  /** Those that wait for approval. */
  pending: Scrap[];
  wall: Wall;
}

export function ScrapRow({ app, scrap, pending, wall }: RowProps) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const { author, body, created } = scrap;
  const name = useName(session, author);
  const { note, error } = wall.outcomeAt(scrap);
  if (note)
    return (
      <View style={s.onWall}>
        <Outcome note={note} />
      </View>
    );
  const isWaiting = pending.includes(scrap);
  const Actions = isWaiting ? WaitingActions : WallActions;
  return (
    <View style={isWaiting ? [s.waiting, scrap === pending.at(-1) && s.lastWaiting] : s.onWall}>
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
          <Actions app={app} scrap={scrap} wall={wall} />
          <Outcome error={error} />
        </View>
      </View>
    </View>
  );
}

type ActionsProps = Omit<RowProps, 'pending'>;

function WaitingActions({ app: { api }, scrap, wall }: ActionsProps) {
  const { id, author } = scrap;
  const does = (work: () => Promise<unknown>) => ({ disabled: wall.busy, onPress: () => wall.act(work, scrap) });
  const bar = async () => {
    await api.blockScrapper(author);
    await api.rejectScrap(id);
    wall.tell('Bloqueado para recados.', scrap);
  };
  return (
    <Pills>
      <Pill raised label="Aprovar" {...does(() => api.approveScrap(id))} />
      <Pill raised label="Recusar" {...does(() => api.rejectScrap(id))} />
      <Pill raised danger label="Bloquear" {...does(bar)} />
    </Pills>
  );
}

function WallActions({ app: { session, api }, scrap, wall }: ActionsProps) {
  const { id } = scrap;
  const { busy, act, reporting, setReporting } = wall;
  const report = (reason: string) => {
    setReporting(undefined);
    act(async () => {
      await api.reportScrap(id, reason);
      wall.tell('Denúncia enviada. O recado saiu do mural.', scrap);
    }, scrap);
  };
  return (
    <>
      <Pills>
        {canRemoveScrap(scrap, session.userId) && (
          <Pill label="Remover" disabled={busy} onPress={() => act(() => api.deleteScrap(id), scrap)} />
        )}
        {canReportScrap(scrap, session.userId) && <Pill danger label="Denunciar" onPress={() => setReporting(id)} />}
      </Pills>
      {reporting === id && (
        <Pills>
          <Note>Motivo:</Note>
          {SCRAP_REPORT_REASONS.map((reason) => (
            <Pill key={reason} label={reason} disabled={busy} onPress={() => report(reason)} />
          ))}
          <Pill label="Cancelar" onPress={() => setReporting(undefined)} />
        </Pills>
      )}
    </>
  );
}

interface FootProps {
  wall: Wall;
  isMine: boolean;
  onRetry(): void;
}

export function WallFoot({ wall: { error, value }, isMine, onRetry }: FootProps) {
  if (error) return <Failed text="Não deu para carregar os recados." onRetry={onRetry} />;
  if (!value) return <Waiting text="Carregando recados…" />;
  if (value.scraps.length) return null;
  return (
    <EmptyList
      text={isMine ? 'Seu mural ainda está vazio.' : 'Nenhum recado no mural ainda. Seja a primeira pessoa.'}
    />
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
