import { once } from 'node:events';
import { DisconnectReason, SignalRequest, SignalResponse, TrackSource, TrackType } from '@livekit/protocol';
import { WebSocket } from 'ws';

/** Joins the token's media room by signalling alone, without media; fails when the token is refused. */
export async function seat(url: string, token: string) {
  const socket = new WebSocket(`${url}/rtc/v1?access_token=${token}`);
  const seen = {
    /** What the server lets this client send, by name. */
    sources: [] as string[],
    /** Why the server sent it away. */
    left: undefined as string | undefined,
    /** Tries to publish an audio track that claims this source; true if the server accepts it. */
    sounds: (source: keyof typeof TrackSource) =>
      new Promise<boolean>((resolve) => {
        answered = resolve;
        const value = { type: TrackType.AUDIO, source: TrackSource[source] };
        socket.send(new SignalRequest({ message: { case: 'addTrack', value } }).toBinary());
      }),
    async leave() {
      socket.send(new SignalRequest({ message: { case: 'leave', value: {} } }).toBinary());
      await once(socket, 'close');
    },
  };
  let own = '';
  let answered = (_: boolean) => {};
  socket.on('message', (bytes: Buffer) => {
    const { message } = SignalResponse.fromBinary(bytes);
    if (message.case === 'leave') seen.left = DisconnectReason[message.value.reason];
    if (message.case === 'trackPublished' || message.case === 'requestResponse')
      answered(message.case === 'trackPublished');
    if (message.case === 'join') own = message.value.participant!.sid;
    const told =
      message.case === 'update'
        ? message.value.participants
        : message.case === 'join'
          ? [message.value.participant!]
          : [];
    const permission = told.find(({ sid }) => sid === own)?.permission;
    if (permission)
      seen.sources = permission.canPublish ? permission.canPublishSources.map((source) => TrackSource[source]!) : [];
  });
  await once(socket, 'message');
  return seen;
}
