import { MINUTE } from '../base/calendar';

/** When an outside app last used its access. */
export const grantUsedText = (lastUsedAt: number | null | undefined, now = Date.now()): string => {
  if (!lastUsedAt) return 'Ainda não usou o acesso';
  const minutes = Math.floor((now - lastUsedAt) / MINUTE);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'Usou agora';
  if (minutes < 60) return `Usou há ${minutes} min`;
  if (hours < 24) return `Usou há ${hours} h`;
  return days === 1 ? 'Usou ontem' : `Usou há ${days} dias`;
};
