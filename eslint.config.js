/*
 * Exports the lint rules as a list of blocks, where a later block overrides an earlier one for the
 * files that both match. The first block only ignores paths and so applies everywhere. The next
 * gives TypeScript and the simulator's panel scripts the rules that need type information, which
 * projectService supplies. Further blocks add Angular's rules for the app and its templates. The
 * relaxed rules for tests come last, because they have to win over the typed rules for the same
 * files.
 */
import eslint from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';

export default defineConfig(
  {
    ignores: [
      'dist/',
      'android/',
      'ios/',
      '.angular/',
      'test-results/',
      'playwright-report/',
      '**/*.js',
      '!simulator/panel/*.js',
      '**/*.mjs',
    ],
  },
  {
    files: ['**/*.ts', 'simulator/panel/*.js'],
    extends: [
      eslint.configs.recommended,
      tseslint.configs.recommendedTypeChecked,
      tseslint.configs.stylisticTypeChecked,
    ],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', varsIgnorePattern: '^_' },
      ],
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      // Interfaces are asynchronous even if one implementation has nothing to wait for.
      '@typescript-eslint/require-await': 'off',
      // In the cloud's records an empty string means a missing value.
      '@typescript-eslint/prefer-nullish-coalescing': 'off',
      // Failed requests are rejected with a record, not an Error.
      '@typescript-eslint/only-throw-error': 'off',
      '@typescript-eslint/prefer-promise-reject-errors': 'off',
      '@typescript-eslint/no-base-to-string': 'off',
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // Element names follow the page names: page-home-details, ui-row.
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/component-class-suffix': 'off',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              allowTypeImports: true,
              message:
                "All of Ionic would load before sign-in. Each part has its own entry: '@ionic/angular/ion-button'.",
            },
            {
              name: '@ionic/angular/ion-tabs',
              message: "It loads every control that any page uses: take 'shell/ion-tabs'.",
            },
          ],
        },
      ],
    },
  },
  {
    files: ['simulator/panel/*.js'],
    // TypeScript checks this, and knows the browser's globals.
    rules: { 'no-undef': 'off' },
  },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'Element[name="ion-icon"] > TextAttribute[name=/^(name|icon|src|ios|md|size|color)$/]',
          message:
            'This draws nothing. Import the icon from "ionicons/icons", make it a member of the component and write [icon]="add".',
        },
      ],
    },
  },
  {
    files: ['**/*.spec.ts', '**/*.test.ts', 'e2e/**/*.ts', 'simulator/test-platform.ts'],
    rules: {
      // Tests use untyped responses.
      '@typescript-eslint/no-unsafe-assignment': 'off',
      '@typescript-eslint/no-unsafe-member-access': 'off',
      '@typescript-eslint/no-unsafe-argument': 'off',
      '@typescript-eslint/no-unsafe-return': 'off',
      '@typescript-eslint/no-unsafe-call': 'off',
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-floating-promises': [
        'error',
        {
          allowForKnownSafeCalls: [
            { from: 'package', name: ['test', 'it', 'describe', 'suite'], package: 'node:test' },
          ],
        },
      ],
    },
  },
);
