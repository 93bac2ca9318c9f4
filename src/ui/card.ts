import type { ThemeTokens } from '../themes/themeTokens';

/** Border and background of a card. */
export const cardStyle = (t: ThemeTokens) => ({
  borderWidth: 1,
  borderColor: t.bd,
  borderRadius: t.radius,
  backgroundColor: t.card,
});
