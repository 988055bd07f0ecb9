const WWW = '^app/src/www/';
const TESTS = '\\.spec\\.ts$|/testing/';
/** What any layer may use: it imports nothing from the layers itself. */
const GROUND = 'environments|assets|integrations';
const VALUES = { dependencyTypesNot: ['type-only', 'type-import'] };

const forbid = (name, from, to) => ({ name, severity: 'error', from, to });
const outside = (folders) => `${WWW}(?!(${folders}|${GROUND})/)`;

module.exports = {
  forbidden: [
    forbid(
      'no-cycles',
      {},
      { circular: true, viaOnly: { dependencyTypesNot: ['type-only', 'type-import', 'dynamic-import'] } },
    ),
    forbid(
      'core-knows-model-types-only',
      { path: `${WWW}core/(?!session/)`, pathNot: TESTS },
      { path: `${WWW}model/`, ...VALUES },
    ),
    forbid('core-stays-below', { path: `${WWW}core/`, pathNot: TESTS }, { path: outside('core|model'), ...VALUES }),
    forbid('model-stays-below', { path: `${WWW}model/`, pathNot: TESTS }, { path: outside('core|model') }),
    forbid('shared-knows-no-area', { path: `${WWW}shared/`, pathNot: TESTS }, { path: outside('core|model|shared') }),
    forbid(
      'no-test-code-in-the-product',
      { path: '^app/', pathNot: TESTS },
      { path: `${TESTS}|^backend/|^e2e/`, ...VALUES },
    ),
    forbid(
      'stand-ins-only-through-the-build',
      { path: WWW, pathNot: `${TESTS}|${WWW}integrations/(local/|integration-providers)` },
      { path: `${WWW}integrations/local/` },
    ),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '/dist/' },
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
  },
};
