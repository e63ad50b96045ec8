import { defineConfig } from 'vitest/config';

/** The browser's forms of the platform layer, but for SQLite, which Node brings itself. */
const resolve = {
  alias: { 'react-native': 'react-native-web' },
  // The other form of the native packages asks for the real react-native.
  mainFields: ['module', 'main'],
  extensions: ['.nodejs.ts', '.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.mjs', '.js', '.json'],
};
const define = { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' };
const server = { deps: { inline: [/react-native/, /^expo/, /@react-navigation/] } };

// Ends only what hangs: a busy machine takes twenty times as long as a quiet one.
const patience = { testTimeout: 120_000, hookTimeout: 120_000 };

// The journeys go side by side, also on a small machine.
const inBrowser = {
  globalSetup: 'journeys/prepare.ts',
  testTimeout: 180_000,
  hookTimeout: 180_000,
  sequence: { groupOrder: 1 },
};

export default defineConfig({
  test: {
    projects: [
      {
        resolve,
        define,
        test: {
          name: 'rules',
          include: ['{app,server,tools}/**/*.test.ts'],
          environment: 'node',
          server,
          ...patience,
          setupFiles: 'app/testing/patience.ts',
        },
      },
      {
        resolve,
        define,
        test: {
          name: 'views',
          include: ['app/**/*.test.tsx'],
          environment: 'jsdom',
          server,
          ...patience,
          setupFiles: 'app/testing/views.ts',
        },
      },
      {
        resolve,
        define,
        test: { name: 'bench', include: ['tools/bench.ts'], environment: 'node', server },
      },
      { test: { name: 'journeys', include: ['journeys/**/*.journey.ts'], ...inBrowser } },
      { test: { name: 'pictures', include: ['tools/pictures.ts'], ...inBrowser } },
    ],
  },
});
