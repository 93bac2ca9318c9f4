import { type Json, number, record, text } from '../../../../src/base/json';
import { OPERATOR } from '../../../../src/text/levels';
import { isNo } from '../../request';
import { type Bot, withVoice } from '../appBots';

const isEntry = ({ type, content, unsigned }: Json) =>
  type === 'm.room.member' &&
  record(content).membership === 'join' &&
  record(record(unsigned).prev_content).membership !== 'join';

/** Gives a voice to whoever came into a moderated channel, where the quiz is an operator that may hand out roles. */
export async function voiceNewcomers(bot: Bot, events: Json[]): Promise<void> {
  const newcomers = events.filter(isEntry).map(({ state_key }) => text(state_key));
  if (!newcomers.length) return;
  const levels = await bot.state('m.room.power_levels');
  const voiced = withVoice(levels, newcomers);
  if (!voiced || number(record(levels.users)[bot.userId]) < OPERATOR) return;
  await bot.ask('PUT', '/state/m.room.power_levels/', voiced).catch((error) => {
    if (!isNo(error)) throw error;
  });
}
