/** The tabs of channel discovery. */
export const DISCOVER_FILTERS = [
  { id: 'tudo', label: 'Tudo' },
  { id: 'novos', label: 'Que você ainda não entrou' },
  { id: 'seus', label: 'Seus canais' },
  { id: 'novidades', label: 'Novidades' },
  { id: 'destaques', label: 'Destaques' },
] as const;

export type DiscoverFilter = (typeof DISCOVER_FILTERS)[number]['id'];

/** `news` and `featured` are room ids. Dormant: `discoverChannels` knows the tabs too. */
export const discoverFilter = <T extends { roomId: string }>(
  rooms: readonly T[],
  joined: ReadonlySet<string>,
  tab: DiscoverFilter,
  { news = [], featured = [] }: { news?: readonly string[]; featured?: readonly string[] } = {},
): T[] => {
  const fits: Record<DiscoverFilter, (id: string) => boolean> = {
    tudo: () => true,
    seus: (id) => joined.has(id),
    novos: (id) => !joined.has(id),
    novidades: (id) => news.includes(id),
    destaques: (id) => featured.includes(id),
  };
  return rooms.filter(({ roomId }) => fits[tab](roomId));
};

/** Whether a failed join asks for the channel's password. */
export const needsChannelKey = (message: string): boolean => /senha|\+k|channel key|bad key/i.test(message);
