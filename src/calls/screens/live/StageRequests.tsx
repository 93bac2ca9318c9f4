import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { StageRequest } from '../../../api/posts';
import type { AppContext } from '../../../app/context';
import { refusalOf } from '../../../base/failures';
import { Pill, SHADE, Trouble, Words } from '../../../media/screens/Darkroom';
import type { SocialPost } from '../../../social/posts';
import { nameOf } from '../../../social/postView';
import { Avatar } from '../../../ui/Avatar';
import { useEvery } from '../../../ui/useEvery';
import type { Live } from '../../services/useLive';

const POLL_MS = 5000;
const ROWS = 3;

/** For the host: viewers who ask to join the stage. */
export function StageRequests({ app, post, ctl }: Pick<Live, 'ctl'> & { app: AppContext; post: SocialPost }) {
  const { api, session } = app;
  const [requests, setRequests] = useState<StageRequest[]>([]);
  // Optimistic, and kept apart from the list, so that a poll in flight doesn't bring an answered request back.
  const [answered, setAnswered] = useState<string[]>([]);
  const [error, setError] = useState('');
  useEvery(POLL_MS, async (stale) => {
    const loaded = await api.stageRequests(post.id);
    if (stale()) return;
    setRequests(loaded);
    // Forgotten once the server has the answer, so that a guest who left the stage may ask again.
    setAnswered((users) =>
      users.filter((one) => loaded.some(({ user, state }) => user === one && state === 'pending')),
    );
  });

  const answer = async (user: string, accept: boolean) => {
    setError('');
    setAnswered((users) => [...users, user]);
    try {
      await api.answerStage(post.id, user, accept);
      await ctl.signal({ t: accept ? 'accepted' : 'refused' }, user);
    } catch (failure) {
      setError(refusalOf(failure, 'Não deu para responder.'));
      setAnswered((users) => users.filter((one) => one !== user));
    }
  };

  const pending = requests.filter(({ user, state }) => state === 'pending' && !answered.includes(user));
  if (!pending.length) return null;
  return (
    <View role="region" aria-label="Pedidos para entrar na tela" style={s.box}>
      <Words accessibilityLiveRegion="polite" style={s.title}>{`Pedidos para entrar · ${pending.length}`}</Words>
      {pending.slice(0, ROWS).map(({ user }) => {
        const name = nameOf(session, user);
        return (
          <View key={user} role="group" aria-label={name} style={s.row}>
            <Avatar id={user} name={name} size={28} />
            <Words numberOfLines={1} style={s.name}>
              {name}
            </Words>
            <Pill text="Recusar" onPress={() => answer(user, false)} style={s.button} />
            <Pill text="Aceitar" fill="#fff" onPress={() => answer(user, true)} style={s.button} />
          </View>
        );
      })}
      <Trouble text={error} />
    </View>
  );
}

const s = StyleSheet.create({
  // At the top, because a new chat line would shift its buttons under the host's finger.
  box: { marginBottom: 'auto', gap: 8, maxWidth: 440, padding: 12, borderRadius: 16, backgroundColor: SHADE },
  title: { fontSize: 13, fontWeight: '700' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flex: 1, fontSize: 15, fontWeight: '600' },
  button: { minHeight: 36, paddingHorizontal: 14 },
});
