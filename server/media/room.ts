import { randomBytes } from 'node:crypto';
import { ConnectionQuality, type DisconnectReason, Room as RoomInfo, TrackSource } from '@livekit/protocol';
import type { Participant, Signal } from './participant';

const TICK_MS = 400;

/** The client tells participants (`PA`) and tracks (`TR`) apart by these prefixes. */
export const newSid = (prefix: 'RM' | 'PA' | 'TR') => `${prefix}_${randomBytes(6).toString('hex')}`;

/** A call's room. It exists from its first participant to its last. */
export class Room {
  /** By identity. */
  readonly participants = new Map<string, Participant>();
  private readonly sid = newSid('RM');
  private readonly creationTime = BigInt(Math.floor(Date.now() / 1000));
  private readonly name: string;
  private readonly emptied: () => void;
  private readonly timer = setInterval(() => this.tick(), TICK_MS);
  private speaking = new Set<string>();
  private closed = false;

  constructor(name: string, emptied: () => void) {
    this.name = name;
    this.emptied = emptied;
  }

  get all(): Participant[] {
    return [...this.participants.values()];
  }

  get info(): RoomInfo {
    const numPublishers = this.all.filter(({ tracks }) => tracks.length > 0).length;
    const { sid, name, creationTime } = this;
    return new RoomInfo({ sid, name, creationTime, numParticipants: this.participants.size, numPublishers });
  }

  others(participant: Participant): Participant[] {
    return this.all.filter((other) => other !== participant);
  }

  /** Broadcasts the participant's new state, then brings everybody's subscriptions up to date. */
  announce(participant: Participant) {
    if (this.closed) return;
    this.broadcast({ case: 'update', value: { participants: [participant.info] } });
    const updates = this.all.map(({ sid }) => ({ participantSid: sid, quality: ConnectionQuality.EXCELLENT }));
    this.broadcast({ case: 'connectionQuality', value: { updates } });
    for (const each of this.all) each.followRoom();
  }

  remove(participant: Participant) {
    this.participants.delete(participant.person.identity);
    if (this.participants.size > 0) return;
    clearInterval(this.timer);
    this.emptied();
  }

  close(reason: DisconnectReason) {
    this.closed = true;
    for (const participant of this.all) participant.leave(reason);
  }

  private broadcast(signal: Signal) {
    for (const participant of this.all) participant.send(signal);
  }

  private tick() {
    const levels = this.all.map(({ sid, tracks }) => {
      for (const track of tracks) track.report();
      const level = tracks.find(({ info }) => info.source === TrackSource.MICROPHONE)?.level ?? 0;
      return { sid, level, active: level > 0 };
    });
    const speakers = levels.filter(({ sid, active }) => active || this.speaking.has(sid));
    this.speaking = new Set(speakers.filter(({ active }) => active).map(({ sid }) => sid));
    if (speakers.length > 0) this.broadcast({ case: 'speakersChanged', value: { speakers } });
  }
}
