/** Whether a word is an IP address or a range such as "10.0.0.0/8". */
export const isIPTarget = (word: string): boolean => {
  const [, address = '', prefix = '0'] = /^([\da-f:.]+)(?:\/(\d{1,3}))?$/i.exec(word) ?? [];
  const groups = /^\d{1,3}(?:\.\d{1,3}){3}$/.test(address) && address.split('.');
  return groups
    ? groups.every((group) => Number(group) <= 255) && Number(prefix) <= 32
    : address.includes(':') && Number(prefix) <= 128;
};

/** The form in which addresses and ranges compare: a single address is a range of one. */
export const normalizeCidr = (text: string): string => {
  const target = text.trim().toLowerCase();
  if (target.includes('/')) return target;
  return `${target}/${target.includes(':') ? 128 : 32}`;
};

export const findActiveIPBan = <T extends { active: boolean; cidr: string }>(
  bans: readonly T[],
  target: string,
): T | undefined => {
  const cidr = normalizeCidr(target);
  return bans.find((ban) => ban.active && normalizeCidr(ban.cidr) === cidr);
};
