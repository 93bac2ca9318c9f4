import { WRITE_COLOR_EVENT, withWriteColor, writeBackgroundOf, writeColorOf } from '../../text/format';
import { members } from '../members';

/** The colours in which the user writes. */
export const writeColor = members({
  writeColor(): number | null {
    return writeColorOf(this.accountData(WRITE_COLOR_EVENT));
  },

  writeBackground(): number | null {
    return writeBackgroundOf(this.accountData(WRITE_COLOR_EVENT));
  },

  /** Null takes a colour away; without `bg` the background stays as it is. */
  async setWriteColor(color: number | null, bg?: number | null): Promise<void> {
    await this.changeAccountData(WRITE_COLOR_EVENT, (stored) => ({
      color,
      bg: bg === undefined ? writeBackgroundOf(stored) : bg,
    }));
  },

  /** The text as it goes out: in the user's colours, where the room takes any. */
  colored(roomId: string, text: string): string {
    const colored = withWriteColor(text, this.writeColor(), this.writeBackground());
    return colored !== text && this.colorBlocked(roomId, colored) ? text : colored;
  },
});
