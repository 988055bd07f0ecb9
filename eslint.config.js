/*
 * Sets the lint rules by kind of file: general TypeScript, the Angular interface, and its
 * templates. All entries that match a file apply together, and where two set the same rule, the
 * later one replaces the earlier one's options. `projectService` supplies the type information
 * that the type-checked rules and `saved-by-writer` need. `processInlineTemplates` hands templates
 * written inside components to the linter as HTML files, so the template rules cover them too.
 * Specs and the folders that `ignores` names are left out of single entries, not of linting
 * altogether.
 */
import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import typescript from 'typescript-eslint';
import { savedByWriter } from './scripts/lint/saved-by-writer.js';

/**
 * `no-restricted-syntax` takes one list per file, so a further entry for the same files would
 * replace the bans here instead of adding to them; put a new ban into the existing list. The
 * selectors match the shape of the code: `new Date(2024, 0, 1)` is reported but `new Date()` is
 * not, as it has no arguments, and `getUTCHours` passes where `getHours` does not. `Date.now()` is
 * reported on either side of a minus, yet `Date.now() + 500` is allowed. Types may still be
 * imported from `dayjs`, since only its values are restricted.
 */
export default defineConfig(
  globalIgnores(['**/dist', '.angular', 'test-results', 'playwright-report', '**/*.js', '**/*.mjs', '**/*.cjs']),
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, typescript.configs.recommendedTypeChecked, typescript.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      // Angular's validators are static methods that are meant to be passed around.
      '@typescript-eslint/unbound-method': ['error', { ignoreStatic: true }],
    },
  },
  {
    files: ['app/src/www/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // Entities change in place, so a form that edits one may check eagerly.
      '@angular-eslint/prefer-on-push-component-change-detection': 'off',
      // Our outputs are named for their event (`onSaved`).
      '@angular-eslint/no-output-on-prefix': 'off',
    },
  },
  {
    files: ['app/src/www/**/*.ts'],
    ignores: ['app/src/www/{core,model,shared/records,testing}/**', '**/*.spec.ts'],
    plugins: { local: { rules: { 'saved-by-writer': savedByWriter } } },
    rules: { 'local/saved-by-writer': 'error' },
  },
  {
    files: ['app/src/www/**/*.ts'],
    ignores: [
      '**/*.spec.ts',
      'app/src/www/core/utilities/{dates,money,numbers,store-clock,time-zones,typed-numbers}.ts',
    ],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'NewExpression[callee.name="Date"][arguments.length>0], CallExpression[callee.property.name=/^(get(FullYear|Month|Date|Day|Hours|Minutes)|toLocale(Date|Time)String)$/], CallExpression[callee.object.name="Date"][callee.property.name="parse"]',
          message: "It goes by the device's clock. A `dayjs` date goes by the store's.",
        },
        {
          selector:
            'CallExpression[callee.property.name="toLocaleString"], NewExpression[callee.object.name="Intl"][callee.property.name=/^(DateTime|Number)Format$/]',
          message: 'Write dates with `DatePipe`, amounts with `core/utilities/money.ts` and counts with `formatCount`.',
        },
        {
          selector:
            'BinaryExpression[operator="-"] > CallExpression[callee.object.name="Date"][callee.property.name="now"]',
          message: 'A correction of the clock changes it. `performance.now()` measures how long something took.',
        },
        {
          selector: 'CallExpression[callee.name="parseFloat"], CallExpression[callee.property.name="parseFloat"]',
          message: 'It reads "12,50" as 12. `readingsOf` reads what was typed, and `numberIn` what was imported.',
        },
      ],
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            { name: 'dayjs', message: 'Take it from `core/utilities/dates.ts`.', allowTypeImports: true },
            {
              name: '@angular/common',
              importNames: ['CommonModule', 'CurrencyPipe', 'DatePipe', 'formatCurrency', 'formatDate', 'formatNumber'],
              message: "It knows neither the store's clock nor its culture. `shared/pipes/` has ours.",
            },
          ],
        },
      ],
    },
  },
  {
    files: ['app/src/www/**/*.html'],
    ignores: ['app/src/www/assets/**'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      // A tile draws its own `label`.
      '@angular-eslint/template/elements-content': ['error', { allowList: ['label'] }],
      '@angular-eslint/template/eqeqeq': ['error', { allowNullOrUndefined: true }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'IfBlockBranch > ASTWithSource PropertyRead[name="IsOnline"]',
          message: 'What comes and goes with the connection moves the buttons beside it: use needsConnection.',
        },
        {
          selector:
            ':matches(TextAttribute[name="type"], BoundAttribute[name="type"] LiteralPrimitive)[value=/^(number|date|time|datetime-local|month|week)$/]',
          message: "It would go by the browser's language. Use `numberField`, `moneyField` or `shared/dates/`.",
        },
      ],
    },
  },
);
