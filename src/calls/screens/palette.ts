/** Calls are dark in every theme. */
export const CALL = {
  bg: '#141312',
  tile: '#232120',
  glow: '#262423',
  text: '#f2efec',
  quiet: '#a8a19c',
  speaking: '#2b7d56',
  live: '#c3373a',
  weak: '#f4c56a',
  error: '#ffb4b0',
  /** Background of text that lies on a picture. */
  shade: 'rgba(0,0,0,0.6)',
};

export const TONES = { light: CALL.text, dark: 'rgba(255,255,255,0.12)', red: '#d14b4d', green: '#2b9a64' };
