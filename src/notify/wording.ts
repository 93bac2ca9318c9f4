/** A channel's name with one "#". */
export const hashed = (channel: string): string => `#${channel.replace(/^#/, '')}`;
