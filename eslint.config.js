import eslintReact from '@eslint-react/eslint-plugin';
import js from '@eslint/js';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import { importX } from 'eslint-plugin-import-x';
import globals from 'globals';
import tseslint from 'typescript-eslint';

/** The rooms from the ground up: each may import from those before it. */
const ROOMS = ['platform', 'shell', 'network', 'database', 'emar', 'components'];
const SCREEN_ROOMS = ['login', 'sync', 'medpass', 'recording', 'services'];
/** These put the app together, so they reach up to the screens, and nothing imports them. */
const TOP_FILES = ['entry.tsx', 'App.tsx', 'AppStackNavigator.tsx'];

const roomZones = ROOMS.map((room, position) => ({
  target:
    room === 'shell'
      ? `./app/shell/!(${TOP_FILES.map((name) => name.replace('.tsx', '')).join('|')}).ts*`
      : `./app/${room}`,
  from: [...ROOMS.slice(position + 1), ...SCREEN_ROOMS].map((above) => `./app/${above}`),
  message: 'A room imports only from the rooms below it.',
}));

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
              from: ['shell', 'emar', 'components', ...SCREEN_ROOMS].map((room) => `./app/${room}`),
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
      // An empty text often stands for no text.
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
          message: 'Ask now() of platform/clock.ts for the time.',
        },
        {
          selector: "MemberExpression[object.name='Date'][property.name='now']",
          message: 'Ask now() of platform/clock.ts for the time.',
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
