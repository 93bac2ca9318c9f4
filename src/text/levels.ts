/** The power level of a channel's founder, and of whoever made a room. */
export const OWNER_POWER = 150;
export const OPERATOR = 50;
export const HALF_OPERATOR = 25;
export const VOICE = 10;
