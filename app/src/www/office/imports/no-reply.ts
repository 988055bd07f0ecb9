/**
 * Shown when an import's outcome is unknown, since repeating it could duplicate data.
 */
export const NO_REPLY =
  'No reply came, but the import may have run. Reload and check your store before you import again.';
