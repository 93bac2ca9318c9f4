import { members } from './members';

/** The name of the channel in which the network's staff answers. */
export const HELP_CHANNEL = 'ajuda';

/** What whoever runs the homeserver calls to make the network's own channels. */
const CHANNELS_COMMAND = process.env.EXPO_PUBLIC_CHANNELS_COMMAND || 'npm start';

export const helpChannel = members({
  async joinHelpChannel(): Promise<string> {
    const alias = `#${HELP_CHANNEL}:${this.serverName()}`;
    const found = await this.client.getRoomIdForAlias(alias).catch(() => null);
    if (!found) throw new Error(`o canal de ajuda ainda não existe neste servidor (${CHANNELS_COMMAND})`);
    const isHere = this.client.getRoom(found.room_id)?.getMyMembership() === 'join';
    return isHere ? found.room_id : this.joinRoomId(found.room_id);
  },
});
