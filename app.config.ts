import type { ExpoConfig } from 'expo/config';

/** The phone opens the site's invite links in the app, once the site has vouched for it. */
const site = new URL(process.env.EXPO_PUBLIC_SITE || 'http://localhost:4100');

const config: ExpoConfig = {
  name: 'Vorla',
  slug: 'vorla',
  version: '0.1.0',
  scheme: 'tarvelo',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  icon: './assets/icon.png',
  android: {
    package: 'app.vorla',
    // Without it a phone gets no push token.
    googleServicesFile: process.env.GOOGLE_SERVICES_FILE,
    // The media packages ask for them, but no call draws over other apps, pairs a headset or shares a phone's screen.
    blockedPermissions: ['SYSTEM_ALERT_WINDOW', 'BLUETOOTH_ADMIN', 'FOREGROUND_SERVICE'].map(
      (name) => `android.permission.${name}`,
    ),
    intentFilters: [
      {
        action: 'VIEW',
        autoVerify: true,
        category: ['BROWSABLE', 'DEFAULT'],
        data: [{ scheme: site.protocol.slice(0, -1), host: site.hostname, pathPrefix: '/c/' }],
      },
    ],
    adaptiveIcon: {
      foregroundImage: './assets/mark.png',
      monochromeImage: './assets/mark.png',
      backgroundColor: '#ffc800',
    },
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/icon.png', themeColor: '#181716' },
  plugins: [
    'expo-secure-store',
    ['expo-notifications', { icon: './assets/mark.png', color: '#ffc800' }],
    ['expo-camera', { barcodeScannerEnabled: false }],
    ['expo-media-library', { granularPermissions: ['photo', 'video'] }],
    ['expo-audio', { enableBackgroundPlayback: false }],
    '@livekit/react-native-expo-plugin',
    '@config-plugins/react-native-webrtc',
    [
      'expo-build-properties',
      {
        android: {
          // WebRTC's native code finds these classes by name when it loads. The package's own rule misses their prefix.
          extraProguardRules: '-keep class livekit.org.jni_zero.** { *; }',
          // Android refuses a release plain HTTP, which local servers speak.
          usesCleartextTraffic: !process.env.EXPO_PUBLIC_HOMESERVER?.startsWith('https:'),
        },
      },
    ],
    [
      'expo-splash-screen',
      { image: './assets/icon.png', imageWidth: 120, backgroundColor: '#f5f3f1', dark: { backgroundColor: '#181716' } },
    ],
  ],
  // Without it everything that two import() roads share, the Matrix library included, loads with the first page.
  experiments: { chunking: { mode: 'granular' } } as ExpoConfig['experiments'],
};

export default config;
