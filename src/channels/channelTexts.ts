import { shortCounted } from '../base/numbers';
import { dotted } from '../base/strings';
import { type ChannelMeta, channelLanguageLabel, channelPeopleLabel, roundPeople } from './discovery';

/** Stands for a channel without a picture: "violao-blues" gives "VB", "rock" gives "RO". */
export const channelInitials = (name: string): string => {
  const [first = '', second] = name.split(/[-_.]/).filter(Boolean);
  const [one = '', two = ''] = first;
  return (one + (second?.[0] ?? two)).toUpperCase();
};

/** "Curitiba · PR · Português", as far as it is known. */
export const channelPlace = ({ city, state, language }: ChannelMeta): string =>
  dotted(city, state, channelLanguageLabel(language));

/** Whether a failed join asks for the channel's password. */
export const needsChannelKey = (message: string): boolean => /senha|\+k|channel key|bad key/i.test(message);

/** Why a channel asks for its password, `tried` being the one that was sent. */
export const keyRefusal = (tried: string): string =>
  tried ? 'Senha errada. Tente de novo.' : 'Este canal pede senha.';

export const channelPeopleText = (members: number, online?: number): string => {
  if (online !== undefined) return `${channelPeopleLabel(members, online)} online`;
  return shortCounted(roundPeople(members), 'membro');
};
