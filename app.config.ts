import type { ExpoConfig } from 'expo/config';

const config: ExpoConfig = {
  name: 'Vorla',
  slug: 'vorla',
  version: '0.1.0',
  scheme: 'tarvelo',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  android: { package: 'app.vorla' },
  web: { bundler: 'metro', output: 'single' },
  plugins: ['expo-secure-store', ['expo-audio', { enableBackgroundPlayback: false }]],
  // Without it everything that two import() roads share, the Matrix library included, loads with the first page.
  experiments: { chunking: { mode: 'granular' } } as ExpoConfig['experiments'],
};

export default config;
