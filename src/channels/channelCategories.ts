// Dormant: sorts channels by what they are about. No screen has such a filter yet.

import { fold } from '../base/strings';
import type { DiscoverableChannel } from './discovery';

const words = (text: string): string[] => text.split(' ');

/** What channels are about; a channel without a category of its own is sorted by these words. */
export const CHANNEL_CATEGORIES = [
  {
    id: 'programacao',
    label: 'Programação',
    keywords: words('programa codigo code dev javascript typescript python rust golang linux software web tecnologia'),
  },
  {
    id: 'jogos',
    label: 'Jogos',
    keywords: words('jogo game gamer minecraft fps rpg xadrez lol valorant futebol'),
  },
  {
    id: 'idiomas',
    label: 'Idiomas',
    keywords: words('idioma ingles english espanhol spanish frances alemao japones language traducao'),
  },
  { id: 'musica', label: 'Música', keywords: words('musica music radio banda violao rock samba dj') },
  {
    id: 'estudos',
    label: 'Estudos',
    keywords: words('estudo estudar concurso enem faculdade matematica ciencia curso aula'),
  },
  {
    id: 'conversa',
    label: 'Bate-papo',
    keywords: words('geral papo conversa amigos off-topic offtopic cafe random'),
  },
];

export const channelCategory = ({ name, topic, meta }: DiscoverableChannel): string | null => {
  const text = fold(`${name} ${topic}`);
  const category =
    CHANNEL_CATEGORIES.find(({ id }) => id === meta?.category) ??
    CHANNEL_CATEGORIES.find(({ keywords }) => keywords.some((keyword) => text.includes(keyword)));
  return category?.id ?? null;
};

export const filterByCategory = <C extends DiscoverableChannel>(channels: C[], id?: string): C[] =>
  channels.filter((channel) => !id || channelCategory(channel) === id);
