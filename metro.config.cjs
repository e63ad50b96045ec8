const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// SQLite runs as WebAssembly in the browser.
config.resolver.assetExts.push('wasm');

module.exports = config;
