/*
 * Draws one channel of the directory as a card and carries out following, joining and leaving from
 * it. Joining first asks the session for rules: without any it goes straight on to `enter`,
 * otherwise the dialog opens and its acceptance calls `enter`. That function either navigates to
 * the room or turns a password refusal into a question on the card. The typed password, the
 * refusal text and the open rules live here, while the parent holds which card asks for a password
 * or waits for confirmation.
 */
import { memo, useRef, useState } from 'react';
import { Image, Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { refusalOf } from '../../../base/failures';
import type { PublicChannel } from '../../../session/rooms/joining';
import { nickColor } from '../../../text/nickColor';
import { ActionButton } from '../../../ui/ActionButton';
import { Botao } from '../../../ui/Botao';
import { ChanBadge } from '../../../ui/ChanBadge';
import { cardStyle } from '../../../ui/card';
import { Fmt } from '../../../ui/Fmt';
import { Outcome } from '../../../ui/Outcome';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useThumb } from '../../../ui/useThumb';
import { channelInitials, channelPeopleText, channelPlace, keyRefusal, needsChannelKey } from '../../channelTexts';
import { type ChannelMeta, needsRequest } from '../../discovery';
import type { RulesGate } from '../../settings';
import { ChannelKeyField } from './ChannelKeyField';
import { RegrasAoEntrar } from './RegrasAoEntrar';

interface Props {
  app: AppContext;
  channel: PublicChannel;
  meta?: ChannelMeta;
  cover?: string;
  inside: boolean;
  following: boolean;
  onFollow(roomId: string, on: boolean): void;
  /**
   * Whether the card asks for the password. The list keeps this and `leaving`, so that only one card at a time asks,
   * and only one waits for leaving to be confirmed.
   */
  keyOpen: boolean;
  /**
   * Called with this card's room id when joining is refused for its password; the parent answers
   * by setting `keyOpen`.
   */
  onAskKey(roomId: string): void;
  leaving: boolean;
  /**
   * Gets the room id to start asking for confirmation, and an empty string to end it.
   */
  onLeaving(roomId: string): void;
}

/** A channel of the directory, and the ways in and out of it. */
export const Card = memo(function Card(props: Props) {
  const { app, channel, meta, cover, inside, following, onFollow, keyOpen, onAskKey, leaving, onLeaving } = props;
  const { session, api, nav } = app;
  const { roomId, name, topic, members, avatar } = channel;
  const s = useStyles(makeStyles);
  // Following, joining and leaving share this one action, so their errors come out in the same
  // `Outcome` and a busy one also disables "Abrir".
  const action = useAction();
  // Null means that no dialog shows. The gate is kept whole because its `version` goes back to the
  // session on acceptance.
  const [gate, setGate] = useState<RulesGate | null>(null);
  /** Set by going back from the rules. A ref: once the user is in, the list may drop this card before they arrive. */
  const isBack = useRef(false);
  // Sent with the first attempt too, when it is still empty.
  const [key, setKey] = useState('');
  // Shown only while `keyOpen` holds, so the text disappears once another card takes over the
  // question. An error of the action goes before it.
  const [refusedKey, setRefusedKey] = useState('');
  const invitedOnly = needsRequest(channel);

  const open = () => nav.openRoom(roomId);
  /**
   * A missing or wrong password is asked for on the card, also when the rules stood before it. Whoever goes back from
   * the rules meanwhile stays here.
   */
  const enter = async (joining: Promise<string>) => {
    // An earlier cancel may have left this true; without the reset, a later successful join would
    // not open the room.
    isBack.current = false;
    try {
      const joined = await joining;
      // Read after the wait, so a cancel made during the join counts. A state variable would still
      // have the value from the render that began it.
      if (!isBack.current) nav.openRoom(joined);
    } catch (failure) {
      // Other failures go on to whichever action runs this, the card's or the dialog's, and show
      // there. A password refusal ends normally, so that action reports no error and `refusedKey`
      // carries the text.
      if (!needsChannelKey(refusalOf(failure))) throw failure;
      // The dialog has to go first, since the password field is on the card beneath it.
      setGate(null);
      // `key` is the value from the render that started the attempt, so the text is chosen by what
      // was sent and not by later typing.
      setRefusedKey(keyRefusal(key));
      onAskKey(roomId);
    }
  };
  // Every attempt asks for the rules again, including the one made with a password. When there are
  // rules, this ends without joining and the dialog's accept button carries on.
  const join = async () => {
    const rules = await session.rulesGate(roomId);
    if (rules) setGate(rules);
    else await enter(session.joinRoomId(roomId, key));
  };
  // The parent hears of the change only after the request succeeds; a failed one throws before
  // `onFollow`, and the button keeps its state.
  const toggleFollow = async () => {
    await (following ? api.unfollow(roomId) : api.follow(roomId));
    onFollow(roomId, !following);
  };
  // Takes two presses. For room "r1" the first calls `onLeaving('r1')` and stops, which turns the
  // label into "Confirmar"; the second calls `onLeaving('')` and then leaves. `leaving` is fixed
  // for the render, so the second check still sees true after the parent was told to clear it.
  const leave = async () => {
    onLeaving(leaving ? '' : roomId);
    if (leaving) await session.leaveRoom(roomId);
  };
  // The password field needs `!inside` as well, so it goes once the user is in, even if the parent
  // still names this card. While it is open, "Entrar" stays disabled until something is typed.
  return (
    <View style={s.card}>
      <Band name={name} cover={cover} session={session} onPress={inside ? open : undefined} />
      <View style={s.body}>
        <View style={s.badge}>
          {avatar ? (
            <ChanBadge name={name} avatar={avatar} session={session} size={44} />
          ) : (
            <View aria-hidden style={[s.initials, { backgroundColor: nickColor(name) }]}>
              <View style={s.shade}>
                <Text allowFontScaling={false} style={s.letters}>
                  {channelInitials(name)}
                </Text>
              </View>
            </View>
          )}
        </View>
        <View style={s.line}>
          <Text role="heading" aria-level={2} numberOfLines={1} style={s.name}>
            #{name}
          </Text>
          {invitedOnly && <Tag label="Só convite" icon="lock" tone="muted" />}
        </View>
        {meta && channelPlace(meta) !== '' && <Text style={s.small}>{channelPlace(meta)}</Text>}
        <Text numberOfLines={2} style={s.topic}>
          {topic ? <Fmt text={topic} /> : 'Sem tópico'}
        </Text>
        <View style={s.foot}>
          <View style={s.people}>
            <View style={s.dot} />
            <Text style={s.small}>{channelPeopleText(members, meta?.online)}</Text>
          </View>
          {inside ? (
            <>
              <ActionButton
                small
                danger
                icon="out"
                label={leaving ? 'Confirmar' : 'Sair'}
                name={leaving ? `Confirmar saída de #${name}` : `Sair de #${name}`}
                action={action}
                change={leave}
              />
              <Botao small primary label="Abrir" name={`Abrir #${name}`} disabled={action.busy} onPress={open} />
            </>
          ) : (
            <>
              <ActionButton
                small
                icon={following ? 'check' : 'userPlus'}
                label={following ? 'Seguindo' : 'Seguir'}
                name={`${following ? 'Deixar de seguir' : 'Seguir'} #${name}`}
                action={action}
                change={toggleFollow}
              />
              {invitedOnly ? (
                <Botao small disabled icon="lock" label="Só convite" name="Só com convite" onPress={() => {}} />
              ) : (
                <ActionButton
                  small
                  primary
                  label="Entrar"
                  name={`Entrar em #${name}${keyOpen ? ' com a senha' : ''}`}
                  disabled={keyOpen && !key}
                  action={action}
                  change={join}
                />
              )}
            </>
          )}
        </View>
        {keyOpen && !inside && (
          <ChannelKeyField name={name} value={key} onChange={setKey} onJoin={() => action.run(join)} />
        )}
        {!inside && !following && (
          <Text style={s.small}>Seguir: vê o status, os stories e as lives do canal, sem entrar no chat.</Text>
        )}
        <Outcome error={action.error || (keyOpen ? refusedKey : '')} />
      </View>
      {gate && (
        <RegrasAoEntrar
          canal={name}
          gate={gate}
          onAccept={() => enter(session.acceptRulesAndJoin(roomId, gate.version, key))}
          onCancel={() => {
            // Set before the dialog closes, so that a join still under way ends without
            // navigating.
            isBack.current = true;
            setGate(null);
          }}
        />
      )}
    </View>
  );
});

interface BandProps extends Pick<Props, 'cover'> {
  name: string;
  session: AppContext['session'];
  /**
   * Left out for a channel that the user is not in; the band is then a plain view without a button
   * role.
   */
  onPress?(): void;
}

/** The channel's cover over its colour; it opens a channel that the user is in. */
function Band({ name, cover, session, onPress }: BandProps) {
  const s = useStyles(makeStyles);
  const picture = useThumb(session, cover, 640, 200);
  // Until there is a picture, the translucent fill lies over the colour derived from the name.
  const fill = <View style={s.fill}>{picture ? <Image source={{ uri: picture }} style={s.cover} /> : null}</View>;
  const style = [s.band, { backgroundColor: nickColor(name) }];
  if (!onPress) return <View style={style}>{fill}</View>;
  return (
    <Pressable role="button" aria-label={`Abrir #${name}`} onPress={onPress} style={style}>
      {fill}
    </Pressable>
  );
}

/**
 * The badge is 44 wide plus 3 of padding on each side, so 50, and its margin of -25 lifts half of
 * it onto the band. Its radius is round(12.76) + 3 = 16, which follows the 13 of the initials
 * inside at a distance of 3. `shade` darkens the name's colour so that white letters stay readable
 * on it.
 */
const makeStyles = styles((t) => ({
  card: {
    marginHorizontal: 16,
    ...cardStyle(t),
    overflow: 'hidden',
  },
  band: { height: 86 },
  fill: { flex: 1, backgroundColor: '#ffffff22' },
  cover: { width: '100%', height: '100%' },
  body: { gap: 6, paddingHorizontal: 14, paddingBottom: 14 },
  badge: {
    alignSelf: 'flex-start',
    marginTop: -25,
    padding: 3,
    borderRadius: Math.round(44 * 0.29) + 3,
    backgroundColor: t.card,
  },
  initials: { width: 44, height: 44, borderRadius: 13, overflow: 'hidden' },
  shade: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#00000059' },
  letters: { fontFamily: t.font, fontSize: 16, fontWeight: '700', color: '#fff' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, fontFamily: t.mono, fontSize: 16, fontWeight: '700', color: t.fg },
  small: { fontFamily: t.font, fontSize: 12.5, lineHeight: 17, color: t.mf },
  topic: { fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.fg },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginTop: 4 },
  people: { flexGrow: 1, flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: t.ok },
}));
