import type { ThemeTokens } from './theme';

/** The edge and the ground of whatever lies on a page as a card. */
export const cardOf = (t: ThemeTokens) => ({
  borderWidth: 1,
  borderColor: t.bd,
  borderRadius: t.radius,
  backgroundColor: t.card,
});
