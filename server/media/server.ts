import { randomUUID } from 'node:crypto';
import { gunzipSync } from 'node:zlib';
import {
  DisconnectReason,
  JoinRequest,
  LeaveRequest_Action,
  ParticipantPermission,
  TrackSource,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from '@livekit/protocol';
import type { Hono } from 'hono';
import { cors } from 'hono/cors';
import { AccessToken, TokenVerifier } from 'livekit-server-sdk';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Upgrade } from '../listen';
import type { Person } from './participant';
import { Room } from './room';
import { roomService } from './roomService';

/** From protocol 18 on the data channels have fixed numbers. The client refuses a server without a version. */
const SERVER_INFO = { protocol: 18, version: '1.9.0' };
const RENEW_MS = 30_000;
const JOIN_SETTINGS = {
  serverInfo: SERVER_INFO,
  pingInterval: 5,
  pingTimeout: 15,
  enabledPublishCodecs: [{ mime: 'video/VP8' }, { mime: 'audio/opus' }],
};

export interface MediaServer {
  /** Generated for this run. */
  apiKey: string;
  apiSecret: string;
  /** Under `MEDIA_PATHS`. */
  app: Hono;
  sockets: Record<string, Upgrade>;
  /** Ends all calls, as a server does that goes down. */
  closeRooms(): void;
}

export const MEDIA_PATHS = ['/twirp/*', '/rtc/*'];

interface Ticket {
  roomName: string;
  person: Person;
}

/** Verifies a token and reads who may join which room. A right that it doesn't mention is granted. */
async function readToken(verifier: TokenVerifier, token?: string | null): Promise<Ticket | undefined> {
  const claims = await verifier.verify(token ?? '').catch(() => undefined);
  if (!claims?.sub || !claims.video?.roomJoin || !claims.video.room) return undefined;
  const { room, canPublish = true, canSubscribe = true, canPublishData = canPublish } = claims.video;
  // Whatever the type says, the token holds names such as "screen_share".
  const canPublishSources = claims.video.canPublishSources?.map(
    (name) => TrackSource[String(name).toUpperCase() as keyof typeof TrackSource],
  );
  const permission = new ParticipantPermission({ canPublish, canSubscribe, canPublishData, canPublishSources });
  return {
    roomName: room,
    person: { identity: claims.sub, name: claims.name ?? '', metadata: claims.metadata ?? '', permission },
  };
}

function readJoinRequest(text: string): JoinRequest {
  const { joinRequest: bytes, compression } = WrappedJoinRequest.fromBinary(Buffer.from(text, 'base64url'));
  const zipped = compression === WrappedJoinRequest_Compression.GZIP;
  return JoinRequest.fromBinary(zipped ? gunzipSync(bytes, { maxOutputLength: 1 << 20 }) : bytes);
}

/** A media server for this computer alone that LiveKit's clients can use. */
export function mediaServer(): MediaServer {
  const [apiKey, apiSecret] = [randomUUID(), randomUUID()];
  const verifier = new TokenVerifier(apiKey, apiSecret);
  const rooms = new Map<string, Room>();

  /** A fresh token, with which the client can resume a connection that breaks after its first token has expired. */
  function renewed({ roomName, person: { identity, name, permission } }: Ticket): Promise<string> {
    const { canPublish, canPublishSources, canSubscribe, canPublishData } = permission;
    const token = new AccessToken(apiKey, apiSecret, { identity, name, ttl: '10m' });
    token.addGrant({ room: roomName, roomJoin: true, canPublish, canPublishSources, canSubscribe, canPublishData });
    return token.toJwt();
  }

  function keepRenewing(socket: WebSocket, { roomName, person }: Ticket) {
    const timer = setInterval(async () => {
      // A race: somebody who was removed can delay this socket's closing, and be back on another when renewal is due.
      if (socket.readyState !== socket.OPEN) return;
      const participant = rooms.get(roomName)?.participants.get(person.identity);
      participant?.send({ case: 'refreshToken', value: await renewed({ roomName, person: participant.person }) });
    }, RENEW_MS);
    socket.on('close', () => clearInterval(timer));
  }

  function join(
    { encode, Participant }: typeof import('./participant'),
    socket: WebSocket,
    { roomName, person }: Ticket,
    request: JoinRequest,
    userAgent?: string,
  ) {
    const earlier = rooms.get(roomName)?.participants.get(person.identity);
    if (request.reconnect) {
      if (earlier?.sid === request.participantSid)
        return earlier.attach(socket, { case: 'reconnect', value: { serverInfo: SERVER_INFO } });
      const value = { reason: DisconnectReason.STATE_MISMATCH, action: LeaveRequest_Action.RECONNECT };
      socket.send(encode({ case: 'leave', value }));
      return socket.close(1000);
    }
    earlier?.leave(DisconnectReason.DUPLICATE_IDENTITY);
    const room = rooms.get(roomName) ?? new Room(roomName, () => rooms.delete(roomName));
    rooms.set(roomName, room);
    const participant = new Participant(room, person, userAgent);
    const otherParticipants = room.all.map(({ info }) => info);
    room.participants.set(person.identity, participant);
    const value = { ...JOIN_SETTINGS, room: room.info, participant: participant.info, otherParticipants };
    participant.attach(socket, { case: 'join', value }, request.publisherOffer);
    room.announce(participant);
  }

  // A browser doesn't tell a page why a WebSocket was refused, so the client asks again here.
  const app = roomService(rooms, verifier).get('/rtc/v1/validate', cors(), async (c) =>
    (await readToken(verifier, c.req.query('access_token'))) ? c.text('success') : c.text('invalid token', 401),
  );
  const sockets = new WebSocketServer({ noServer: true });
  const upgrade: Upgrade = async (request, stream, head) => {
    try {
      const query = new URL(request.url ?? '', 'http://server').searchParams;
      const ticket = await readToken(verifier, query.get('access_token'));
      if (!ticket) return stream.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
      const joinRequest = readJoinRequest(query.get('join_request') ?? '');
      // Loaded lazily: WebRTC takes longer to load than both other servers, and most runs never need it.
      const participants = await import('./participant');
      sockets.handleUpgrade(request, stream, head, (socket) => {
        socket.on('error', () => socket.terminate());
        join(participants, socket, ticket, joinRequest, request.headers['user-agent']);
        keepRenewing(socket, ticket);
      });
    } catch {
      stream.end('HTTP/1.1 400 Bad Request\r\n\r\n');
    }
  };

  const closeRooms = () => {
    for (const room of rooms.values()) room.close(DisconnectReason.SERVER_SHUTDOWN);
  };
  return { apiKey, apiSecret, app, sockets: { '/rtc/v1': upgrade }, closeRooms };
}
