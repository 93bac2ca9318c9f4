/**
 * Sets up Metro to bundle the crypto library's WebAssembly file as an asset and to redirect two
 * imports.
 */
const path = require('node:path');
const config = require('expo/metro-config').getDefaultConfig(__dirname);

const LIBRARY = '@matrix-org/matrix-sdk-crypto-wasm';
const wasmFile = path.join(require.resolve(LIBRARY), '../pkg/matrix_sdk_crypto_wasm_bg.wasm');

config.resolver.assetExts.push('wasm');
config.resolver.resolveRequest = (context, name, platform) => {
  // The Matrix library gets the app's own crypto package.
  const own = name === LIBRARY && /[\\/]matrix-js-sdk[\\/]/.test(context.originModulePath);
  // Imports of the library from elsewhere, including the app's own package, still get the real
  // one.
  const place = own ? path.join(__dirname, 'src/crypto/package/index') : name === 'crypto.wasm' ? wasmFile : name;
  return context.resolveRequest(context, place, platform);
};

module.exports = config;
