import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vitest/config';

/** As in the bundles: the Matrix library gets the app's own crypto package. Node finds the `.wasm` file by itself. */
const cryptoPackage: Plugin = {
  name: 'crypto-package',
  enforce: 'pre',
  resolveId(source, importer) {
    if (source === 'crypto.wasm') return source;
    if (source !== '@matrix-org/matrix-sdk-crypto-wasm' || !importer?.includes('/matrix-js-sdk/')) return null;
    return fileURLToPath(new URL('src/crypto/package/index.ts', import.meta.url));
  },
  load: (id) => (id === 'crypto.wasm' ? 'export default undefined' : null),
};

const limits = { testTimeout: 60_000, hookTimeout: 60_000 };

/** With the phone's files of `src/platform/`. It runs what is in an Android export, so only where one is named. */
const phone = {
  plugins: [cryptoPackage],
  test: {
    testTimeout: 120_000,
    hookTimeout: 60_000,
    name: 'phone',
    include: ['src/**/*.phone.test.ts'],
    globalSetup: ['scripts/withChromium.ts'],
    setupFiles: ['src/platform/hiddenPages/phone.testing.ts'],
    server: { deps: { inline: ['matrix-js-sdk', 'expo'] } },
  },
};

export default defineConfig({
  test: {
    silent: 'passed-only',
    projects: [
      {
        plugins: [cryptoPackage],
        resolve: { extensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'] },
        test: {
          ...limits,
          name: 'app',
          include: ['src/**/*.test.ts'],
          exclude: ['**/*.{library,native,phone}.test.ts'],
          server: { deps: { inline: ['matrix-js-sdk'] } },
        },
      },
      // With the phone's files of `src/platform/`, on stand-ins of the device's packages.
      {
        plugins: [cryptoPackage],
        test: {
          ...limits,
          name: 'android',
          include: ['src/**/*.native.test.ts'],
          setupFiles: ['src/platform/standIns/android.testing.ts'],
          server: { deps: { inline: ['matrix-js-sdk'] } },
        },
      },
      // On the Matrix library's own crypto package.
      {
        test: {
          ...limits,
          name: 'servers',
          include: ['{server,scripts}/**/*.test.ts', 'src/**/*.library.test.ts'],
        },
      },
      ...(process.env.ANDROID_EXPORT ? [phone] : []),
    ],
  },
});
