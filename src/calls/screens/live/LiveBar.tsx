/*
 * Shows the controls of a live broadcast that fit the user's part in it. Host and guests get
 * microphone and camera, somebody with a place on offer gets a button to enter, and other viewers
 * can ask for one if the post allows requests. What the user may do comes from `st` and actions go
 * to `ctl`; only the progress of the user's own request is kept here. While that request is
 * pending, `useStageRequest` both listens for signals and polls.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { StageRequest } from '../../../api/posts';
import type { AppContext } from '../../../app/context';
import { ignore } from '../../../base/ignore';
import type { Json } from '../../../base/json';
import { Pill, SHADE, Trouble, Words } from '../../../media/screens/Darkroom';
import type { SocialPost } from '../../../social/posts';
import { useAction } from '../../../ui/useAction';
import { useEvery } from '../../../ui/useEvery';
import type { Live } from '../../services/useLive';
import { CallButton, micLook } from '../CallButton';
import { CALL } from '../palette';
import { ReactButton } from './Reactions';

/**
 * The longest that a lost acceptance stays unnoticed, apart from the time of the check itself.
 */
const STAGE_CHECK_MS = 10_000;

/**
 * By state of the request, where the empty key means that none was made. An accepted request
 * without a place on offer reads like a fresh start, and the button is enabled again.
 */
const ASKING = {
  '': 'Quer participar?',
  pending: 'Pedido enviado. Quem transmite decide.',
  accepted: 'Quer participar?',
  refused: 'Seu pedido não foi aceito desta vez.',
};

/**
 * `Live` contributes `st` and `ctl`.
 */
interface Props extends Live {
  app: AppContext;
  post: SocialPost;
  onEnd(): void;
}

/** What the user's role allows: host, guest on the stage, invited, or viewer. */
export function LiveBar({ app: { api, session }, post, st, ctl, onEnd }: Props) {
  const [request, setRequest] = useStageRequest(ctl, st.status === 'live');
  // Shared by asking and entering, which are never on screen together, so one `busy` and one
  // `error` are enough.
  const { busy, error, run } = useAction();
  const ask = () => run(async () => setRequest((await api.requestStage(post.id)).state), 'Não deu para pedir.');
  // Needed in two places: among the host's controls, and alone when the broadcast isn't live.
  const end = <Pill icon="stop" text="Encerrar a live" onPress={onEnd} style={s.end} />;

  // Outside the live state only the post's author gets anything, and only if the host hasn't ended
  // it. Everybody else gets `false`, which React renders as nothing.
  if (st.status !== 'live') return post.author === session.userId && !st.endedByHost && end;
  // The order matters: somebody already on the stage must not see the offer, and an offer goes
  // before the request form. In the offer, `request` tells a granted wish from an invitation the
  // user never asked for.
  return (
    <>
      <ReactButton ctl={ctl} />
      {st.host || st.onStage ? (
        <View style={[s.bar, s.controls]}>
          <CallButton {...micLook(st.mic)} {...switchLook(st.mic)} onPress={() => ctl.toggleMic()} />
          <CallButton
            n={st.cam ? 'video' : 'videoOff'}
            label={st.cam ? 'Desligar câmera' : 'Ligar câmera'}
            {...switchLook(st.cam)}
            onPress={() => ctl.toggleCam()}
          />
          {st.host ? end : <Pill icon="out" text="Sair da tela" onPress={() => ctl.leaveStage()} />}
        </View>
      ) : st.stage ? (
        <View style={[s.bar, s.asking]}>
          <Words accessibilityLiveRegion="polite" style={s.offer}>
            {request ? 'Seu pedido foi aceito.' : 'Você foi convidado para aparecer na tela.'}
          </Words>
          <Pill
            icon="video"
            text="Entrar na tela"
            hint="Liga câmera e microfone para todos na live"
            fill="#fff"
            busy={busy}
            onPress={() => run(() => ctl.joinStage())}
          />
        </View>
      ) : (
        post.live_opts?.requests && (
          <View style={[s.bar, s.asking]}>
            <Words accessibilityLiveRegion="polite" style={s.offer}>
              {ASKING[request]}
            </Words>
            <Pill
              icon="userPlus"
              text={request === 'pending' ? 'Pedido pendente' : 'Pedir para entrar'}
              disabled={request === 'pending' || request === 'refused'}
              busy={busy}
              onPress={ask}
            />
          </View>
        )
      )}
      <Trouble text={error || st.error} />
    </>
  );
}

/**
 * Spread after `micLook`, so the size and tone given here win. A switch that is off is light and
 * stands out.
 */
const switchLook = (on: boolean) => ({ size: 44, round: true, tone: on ? 'dark' : 'light' }) as const;

/** The viewer's request to join the stage. The host's signal answers it; polling finds an acceptance that got lost. */
function useStageRequest(ctl: Live['ctl'], isLive: boolean) {
  const [request, setRequest] = useState<StageRequest['state'] | ''>('');
  // Governs both the polling and the listener: any answer, or the end of the broadcast, stops the
  // two together.
  const waits = request === 'pending' && isLive;
  // Asks whether the stage is open to the user. A negative result changes nothing, so the request
  // stays pending until the next check.
  const check = async () => {
    if (await ctl.checkStage()) setRequest('accepted');
  };
  // An acceptance is first confirmed by `check`, while a refusal is taken over at once. As an
  // effect event it sees the current `check` without being a dependency, so the listener isn't
  // registered anew in each render.
  const hear = useEffectEvent(({ t }: Json) => {
    if (t === 'accepted') ignore(check());
    if (t === 'refused') setRequest(t);
  });
  useEvery(STAGE_CHECK_MS, check, waits);
  // What `onSignal` returns becomes the effect's cleanup, which runs when `waits` or `ctl`
  // changes.
  useEffect(() => (waits ? ctl.onSignal((signal) => hear(signal)) : undefined), [ctl, waits]);
  return [request, setRequest] as const;
}

/**
 * `asking` may wrap: when fewer than 150 are left for `offer`, the button moves to a line of its
 * own, at the right.
 */
const s = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 6, borderRadius: 28, backgroundColor: SHADE },
  controls: { alignSelf: 'center', maxWidth: '100%' },
  asking: { flexWrap: 'wrap', justifyContent: 'flex-end' },
  offer: { flexGrow: 1, flexShrink: 1, flexBasis: 150, paddingLeft: 12 },
  end: { alignSelf: 'center', flexShrink: 1, backgroundColor: CALL.live },
});
