import { defineConfig } from 'vitest/config';

/** Tests use the browser's files of `app/platform/`, except for SQLite, which Node has built in. */
const resolve = {
  alias: { 'react-native': 'react-native-web' },
  // Prefer the ES modules of native packages: their CommonJS files load the real react-native.
  mainFields: ['module', 'main'],
  extensions: ['.nodejs.ts', '.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.mjs', '.js', '.json'],
};
const define = { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' };
const server = { deps: { inline: [/react-native/, /^expo/, /@react-navigation/] } };

// Long enough to stop only tests that hang: a busy machine can take twenty times as long as a quiet one.
const timeouts = { testTimeout: 120_000, hookTimeout: 120_000 };

// Journeys run in parallel, even on a small machine, so they need more time.
const inBrowser = {
  globalSetup: 'journeys/prepare.ts',
  testTimeout: 600_000,
  hookTimeout: 600_000,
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
          ...timeouts,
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
          ...timeouts,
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
