import eslintReact from '@eslint-react/eslint-plugin';
import js from '@eslint/js';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import { importX } from 'eslint-plugin-import-x';
import globals from 'globals';
import tseslint from 'typescript-eslint';

/** The folders of `app/`, in the order of README's table. Each may import only from those above it, except in tests. */
const ROOMS = [
  'platform',
  'shell',
  'network',
  'database',
  'emar',
  'components',
  'sync',
  'login',
  'recording',
  'medpass',
  'services',
  'drawer',
];
/** The files that put the app together. */
const TOP_FILES = './app/*.{ts,tsx}';
const TESTING = './app/testing';

const roomZones = ROOMS.map((room, position) => ({
  target: `./app/${room}/**/!(*.test).{ts,tsx}`,
  from: [...ROOMS.slice(position + 1).map((below) => `./app/${below}/**/*`), TOP_FILES, `${TESTING}/**/*`],
  message: "A room imports only from those above it in README's table.",
}));

const WHICH_CLOCK =
  "Ask communityNow() of shell/wallClock.ts for the community's time, now() of platform/clock.ts for the device's.";

export default tseslint.config(
  { ignores: ['dist/', 'node_modules/', '.expo/'] },
  js.configs.recommended,
  tseslint.configs.strictTypeChecked,
  tseslint.configs.stylisticTypeChecked,
  eslintReact.configs['recommended-typescript'],
  importX.flatConfigs.typescript,
  {
    languageOptions: {
      globals: globals.browser,
      parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname },
    },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({ extensions: ['.ts', '.tsx', '.d.ts', '.js', '.json'] }),
      ],
    },
    rules: {
      'import-x/no-cycle': 'error',
      'import-x/no-restricted-paths': [
        'error',
        {
          zones: [
            ...roomZones,
            { target: './app/components', from: './app/network', message: 'Views get their rows handed in.' },
            { target: './app/**/!(*.test).{ts,tsx}', from: ['./server', './journeys'] },
            {
              target: './server',
              from: ROOMS.filter((room) => !['platform', 'network', 'database'].includes(room)).map(
                (room) => `./app/${room}`,
              ),
              message: 'The server shares only record and document declarations.',
            },
            { target: './journeys', from: './app' },
          ],
        },
      ],
      '@typescript-eslint/restrict-template-expressions': ['error', { allowNumber: true }],
      '@typescript-eslint/no-confusing-void-expression': ['error', { ignoreArrowShorthand: true }],
      '@typescript-eslint/naming-convention': 'off',
      '@typescript-eslint/non-nullable-type-assertion-style': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      // Allow `||` for strings, since an empty string often means that there is no value.
      '@typescript-eslint/prefer-nullish-coalescing': ['error', { ignorePrimitives: true }],
      '@eslint-react/no-class-component': 'off',
    },
  },
  {
    files: ['app/**/*.ts', 'app/**/*.tsx'],
    ignores: ['app/platform/clock.ts', '**/*.test.ts', '**/*.test.tsx'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: "NewExpression[callee.name='Date'][arguments.length=0]",
          message: WHICH_CLOCK,
        },
        {
          selector: "MemberExpression[object.name='Date'][property.name='now']",
          message: WHICH_CLOCK,
        },
      ],
    },
  },
  {
    files: ['app/**/*.tsx'],
    ignores: ['app/platform/**'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          name: 'react-native',
          importNames: ['Modal'],
          message: 'iOS forgets modals: take PopupDialog for a dialog, Layer of platform/Layer.tsx for anything else.',
        },
      ],
    },
  },
  {
    files: ['**/*.js', '**/*.cjs'],
    extends: [tseslint.configs.disableTypeChecked],
    languageOptions: { globals: globals.node },
    rules: { '@typescript-eslint/no-require-imports': 'off' },
  },
);
