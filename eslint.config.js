import js from '@eslint/js';
import globals from 'globals';
import tseslint from 'typescript-eslint';

const OBJECT_IN_OBJECT = {
  selector: 'ObjectExpression > SpreadElement > ObjectExpression',
  message: 'Nobody checks the names in an object that is spread into another. Write its members where they go.',
};

const LOADED_ONCE = {
  selector:
    ':matches(Program, ExportNamedDeclaration) > VariableDeclaration > VariableDeclarator > Identifier > TSTypeAnnotation > TSUnionType:has(> TSUndefinedKeyword):has(> TSTypeReference[typeName.name="Promise"])',
  message: 'A failure must not stay for as long as the client is open: `once` of `helpers/async` loads again after one.',
};

const LIST_BY_HAND = {
  selector: 'Property[key.name="operator"] Property[key.name="_id"] > Literal[value="inq"]',
  message: 'An empty list would select every record. `oneOf` of `models/filters` selects none then.',
};

const NEVER = {
  selector: 'TSAsExpression > TSNeverKeyword',
  message: 'Anything passes as `never`, also what is wrong. Name the type that it has; `Taker` describes functions of a table.',
};

export default tseslint.config(
  { ignores: ['dist/', '.generated/', '.angular/', '.data*/', 'test-results/', 'src/assets/'] },
  js.configs.recommended,
  tseslint.configs.strict,
  tseslint.configs.stylistic,
  {
    languageOptions: { globals: { ...globals.browser, ...globals.node } },
    rules: {
      '@typescript-eslint/consistent-type-definitions': 'off',
      '@typescript-eslint/no-extraneous-class': 'off',
      '@typescript-eslint/no-invalid-void-type': 'off',
      '@typescript-eslint/no-dynamic-delete': 'off',
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_', caughtErrors: 'none' }],
      'no-console': 'error',
      'no-restricted-syntax': ['error', OBJECT_IN_OBJECT, LOADED_ONCE],
      'no-restricted-properties': [
        'error',
        { property: 'isComposing', message: 'Keys of an unfinished word reach no handler: see `composing.ts`.' },
        ...['toastDismiss', 'alertDismiss', 'renameDismiss', 'actionsheetDismiss'].map((property) => ({
          property,
          message: 'It closes whatever lies on top, which may be a call or the question of somebody else. Close your own.',
        })),
      ],
    },
  },
  {
    files: ['src/**/*.ts', 'backend/**/*.ts'],
    ignores: ['**/*.spec.ts', '**/*.examples.ts', '**/testing/**', 'src/workshop/**'],
    rules: { 'no-restricted-syntax': ['error', OBJECT_IN_OBJECT, LOADED_ONCE, NEVER] },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['**/*.spec.ts', '**/*.examples.ts', '**/testing/**', 'src/workshop/**'],
    rules: { 'no-restricted-syntax': ['error', OBJECT_IN_OBJECT, LOADED_ONCE, NEVER, LIST_BY_HAND] },
  },
  {
    files: ['backend/**/*.ts'],
    ignores: ['**/*.spec.ts', 'backend/work/clocks.ts'],
    rules: {
      'no-restricted-globals': [
        'error',
        { name: 'setInterval', message: 'What fails in it ends the backend. Use `every`, and `forEach` for its records.' },
      ],
    },
  },
  { files: ['**/*.cjs'], rules: { '@typescript-eslint/no-require-imports': 'off' } },
  {
    files: ['tools/**', 'backend/**', 'e2e/**', '**/*.spec.ts'],
    rules: {
      'no-console': 'off',
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/no-empty-function': 'off',
    },
  },
);
