import type { Json } from '../../base/json';
import { WRITE_COLOR_EVENT, withWriteColor, writeBackgroundOf, writeColorOf } from '../../text/format';
import { members } from '../members';

export const writeColorState = () => ({
  /**
   * The chosen colours while they are being saved (optimistic update): the next message may go out before the server
   * answers.
   */
  chosenColors: undefined as Json | undefined,
});

/** The colours in which the user writes. */
export const writeColor = members({
  writeColor(): number | null {
    return writeColorOf(this.chosenColors ?? this.accountData(WRITE_COLOR_EVENT));
  },

  writeBackground(): number | null {
    return writeBackgroundOf(this.chosenColors ?? this.accountData(WRITE_COLOR_EVENT));
  },

  /** Null takes a colour away; without `bg` the background stays as it is. */
  async setWriteColor(color: number | null, bg?: number | null): Promise<void> {
    const over = (stored: Json) => ({ color, bg: bg === undefined ? writeBackgroundOf(stored) : bg });
    const chosen = over({ bg: this.writeBackground() });
    this.chosenColors = chosen;
    this.emit(`account:${WRITE_COLOR_EVENT}`);
    await this.changeAccountData(WRITE_COLOR_EVENT, over).finally(() => {
      if (this.chosenColors === chosen) this.chosenColors = undefined;
      this.emit(`account:${WRITE_COLOR_EVENT}`);
    });
  },

  /** The text as it goes out: in the user's colours, where the room takes any. */
  colored(roomId: string, text: string): string {
    const colored = withWriteColor(text, this.writeColor(), this.writeBackground());
    return colored !== text && this.colorBlocked(roomId, colored) ? text : colored;
  },
});
