import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vitest/config';

/** The Matrix library gets the app's own crypto package, as in the bundles. */
const cryptoPackage: Plugin = {
  name: 'crypto-package',
  enforce: 'pre',
  resolveId: (source, importer) =>
    source === '@matrix-org/matrix-sdk-crypto-wasm' && importer?.includes('/matrix-js-sdk/')
      ? fileURLToPath(new URL('src/crypto/package/index.ts', import.meta.url))
      : null,
};

const limits = { testTimeout: 20_000, hookTimeout: 20_000 };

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
          server: { deps: { inline: ['matrix-js-sdk'] } },
        },
      },
      { test: { ...limits, name: 'servers', include: ['{server,scripts}/**/*.test.ts'] } },
    ],
  },
});
