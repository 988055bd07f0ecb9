import { defineConfig } from 'vitest/config';

/** Tests that run in Node. The interface's run in a browser, through `ng test`. */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ['{app,backend,scripts}/**/*.spec.ts'],
    exclude: ['app/src/www/**', '**/node_modules/**'],
    testTimeout: 30_000,
  },
});
