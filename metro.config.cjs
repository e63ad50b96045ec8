const { getDefaultConfig } = require('expo/metro-config');

// Without the host, the app would send passwords to localhost, which is the device itself.
if (process.env.NODE_ENV === 'production' && !process.env.EXPO_PUBLIC_CLOUD_HOST) {
  console.error('Set EXPO_PUBLIC_CLOUD_HOST to the cloud server\'s host, as in "EXPO_PUBLIC_CLOUD_HOST=example.com".');
  process.exit(1);
}

const config = getDefaultConfig(__dirname);
// SQLite runs as WebAssembly in the browser.
config.resolver.assetExts.push('wasm');

module.exports = config;
