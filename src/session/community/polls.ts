/*
 * Checks polls, votes and closings before sending them to the room as community events. A vote or
 * an end looks up the poll in the room's line and names it by the id that sentId gives for that
 * line. Where no poll is found there, the local checks are skipped and the event is sent all the
 * same.
 */
import {
  POLL_END,
  POLL_RESPONSE,
  POLL_START,
  type PollInput,
  pollContent,
  pollEndContent,
  pollResponseContent,
  validatePoll,
} from '../../community/polls';
import { refuseLinks } from '../account/restrictions';
import { members } from '../members';
import { lineOf, sentId } from '../messages/messageActions';
import { sendCommunity } from './communityEvents';

export const polls = members({
  /** Starts a poll, and gives its id. */
  async sendPoll(roomId: string, input: PollInput): Promise<string> {
    const error = validatePoll(input, this.serverNow());
    if (error) throw new Error(error);
    refuseLinks(this, input.question, ...input.answers);
    return sendCommunity(this, roomId, POLL_START, pollContent(input));
  },

  /** Sends the user's whole new choice; an empty one takes the vote back. */
  async votePoll(roomId: string, lineId: string, answers: string[]): Promise<void> {
    const poll = lineOf(this, roomId, lineId)?.poll;
    // An end time equal to serverNow() already counts as over.
    if (poll?.closed || (poll?.endsAt && poll.endsAt <= this.serverNow()))
      throw new Error('esta enquete já foi encerrada');
    // If no given answer belongs to the poll, the list becomes empty, which takes the vote back.
    const known = poll ? answers.filter((answer) => poll.answers.some(({ id }) => id === answer)) : answers;
    const chosen = poll?.multiple === false ? known.slice(0, 1) : known;
    await sendCommunity(this, roomId, POLL_RESPONSE, pollResponseContent(await sentId(this, roomId, lineId), chosen));
  },

  async endPoll(roomId: string, lineId: string): Promise<void> {
    const poll = lineOf(this, roomId, lineId)?.poll;
    if (poll?.closed) return;
    // An undefined canEnd passes; an explicit false refuses.
    if (poll?.canEnd === false) throw new Error('só quem criou a enquete (ou a equipe do canal) pode encerrar');
    await sendCommunity(this, roomId, POLL_END, pollEndContent(await sentId(this, roomId, lineId)));
  },
});
