/*
 * Draws one found channel as a row. A joined channel is a single button that opens the room; for
 * the others `channelEntry` decides the way in, which picks the button. The row does not join by
 * itself: it hands the entry, the way and the password to `onJoin`, and the caller reports back
 * through `busy`, `error` and `asksKey`. Only the typed password is kept here, and `About` draws
 * the same picture and words in both forms.
 */
import { memo, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { Botao } from '../../../ui/Botao';
import { ChanBadge } from '../../../ui/ChanBadge';
import { compact } from '../../../ui/compact';
import { Fmt } from '../../../ui/Fmt';
import { fontOf } from '../../../ui/font';
import { IconBtn } from '../../../ui/IconBtn';
import { Outcome } from '../../../ui/Outcome';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import { type ChannelSearchEntry, channelMembersText, minAgeText } from '../../channelSearch';
import { type ChannelMeta, channelEntry } from '../../discovery';
import type { AskToJoinButton } from '../../joinRequests';
import { ChannelKeyField } from './ChannelKeyField';

/** How somebody comes into a channel. */
export type Way = ReturnType<typeof channelEntry>['kind'];

/**
 * `label`, `ativo` and `entrar` come from `AskToJoinButton` and describe the state of a request to
 * join.
 */
interface Props extends AskToJoinButton {
  app: AppContext;
  c: ChannelSearchEntry;
  meta: ChannelMeta | null;
  joined: boolean;
  busy?: boolean;
  error?: string;
  asksKey?: boolean;
  /**
   * `key` is an empty string unless the row is asking for a password.
   */
  onJoin(entry: ChannelSearchEntry, way: Way, key: string): void;
}

/** A channel that was found, with the way into it. */
export const ChannelSearchRow = memo(function ChannelSearchRow(props: Props) {
  const { app, c, meta, joined, busy, error, asksKey, onJoin, label, ativo, entrar } = props;
  const { session, nav } = app;
  const { roomId, name } = c;
  const s = useStyles(makeStyles);
  // Operators also get a button that opens the channel for watching without joining.
  const isStaff = useSession(session, (of) => of.oper);
  const [key, setKey] = useState('');
  const { kind } = channelEntry({ ...c, meta });
  // When `entrar` is set, a channel that takes requests is treated as open: "pedir" becomes
  // "entrar", both for the button and for what `onJoin` receives. Other kinds pass unchanged, so
  // "senha" stays "senha".
  const way = kind === 'pedir' && entrar ? 'entrar' : kind;
  // Text typed earlier is held back once the row no longer asks for it.
  const join = () => onJoin(c, way, asksKey ? key : '');

  if (joined) {
    return (
      <Pressable
        role="button"
        aria-label={`Abrir #${name}`}
        onPress={() => nav.openRoom(roomId)}
        style={({ pressed }) => [s.row, s.line, pressed && s.pressed]}
      >
        <About c={c} session={session} />
        <Text style={s.small}>você está</Text>
      </Pressable>
    );
  }
  // Shared by the three joining buttons. `asksKey` is checked before `way`: pressing "Senha" first
  // calls `onJoin` with an empty key, and when the caller then sets `asksKey`, the field and an
  // "Entrar" that needs text take its place. The last button is for requests; with `ativo` false
  // it only shows the state in `label` and can't be pressed.
  const enter = { small: true, primary: true, busy, onPress: join };
  return (
    <View style={s.row}>
      <View style={s.line}>
        <About c={c} session={session} />
        {isStaff && (
          <IconBtn
            n="eye"
            label={`Assistir #${name} sem entrar`}
            onPress={() => nav.push({ k: 'watch', room: roomId })}
          />
        )}
        {asksKey ? (
          <Botao {...enter} label="Entrar" name={`Entrar em #${name} com a senha`} disabled={!key} />
        ) : way === 'senha' ? (
          <Botao {...enter} label="Senha" name={`Entrar em #${name}, pede senha`} />
        ) : way === 'entrar' ? (
          <Botao {...enter} label="Entrar" name={`Entrar em #${name}`} />
        ) : (
          <Botao
            small
            icon={ativo ? 'lock' : 'check'}
            label={label}
            name={`${ativo ? 'Pedir para entrar' : label} em #${name}`}
            hint={ativo ? 'Só entra quem for aprovado: o pedido vai para quem cuida do canal' : undefined}
            busy={busy}
            disabled={!ativo}
            onPress={join}
          />
        )}
      </View>
      {asksKey && <ChannelKeyField name={name} value={key} onChange={setKey} onJoin={join} />}
      <Outcome error={error} />
    </View>
  );
});

function About({ c, session }: Pick<Props, 'c'> & Pick<AppContext, 'session'>) {
  const s = useStyles(makeStyles);
  // Either text may be empty. The age tag is then left out, and the dot between people and topic
  // shows only when both are there.
  const [age, people] = [minAgeText(c.minAge), channelMembersText(c.members)];
  return (
    <>
      <ChanBadge name={c.name} avatar={c.avatar} session={session} size={s.picture.width} />
      <View style={s.words}>
        <View style={s.title}>
          <Text numberOfLines={1} style={s.name}>
            {c.name}
          </Text>
          <View>{!!age && <Tag label={age} />}</View>
        </View>
        {!!(people || c.topic) && (
          <Text numberOfLines={2} style={s.small}>
            {people}
            {!!(people && c.topic) && ' · '}
            <Fmt text={c.topic} />
          </Text>
        )}
      </View>
    </>
  );
}

/**
 * Sizes follow the chosen look: `k` scales the paddings, line height and picture together.
 * `picture` is never applied as a style; `About` reads its width as the badge size, which is 42
 * when `k` is 1.
 */
const makeStyles = styles((t, look) => {
  const { k } = compact(look === 'compact');
  const f = fontOf(t, look);
  return {
    row: { gap: 8, paddingHorizontal: 16, paddingVertical: 10 * k, borderTopWidth: 1, borderTopColor: t.bd },
    pressed: { backgroundColor: t.sec },
    line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    picture: { width: Math.round(42 * k) },
    words: { flex: 1, gap: 2 },
    title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: f(15, { flexShrink: 1, fontFamily: t.mono, fontWeight: '700' }),
    small: f(13, { lineHeight: 18 * k, color: t.mf }),
  };
});
