/*
 * Reads the script-src part out of the policy that is put into an empty head, so a newly added
 * wildcard host fails here.
 */
import { expect, it } from 'vitest';
import { withContentSecurityPolicy } from './content-security-policy';

it('admits scripts from no host on which anyone can publish', () => {
  const sources = /script-src ([^;]*)/.exec(withContentSecurityPolicy('<head></head>'))?.[1].split(' ') ?? [];
  expect(sources.filter((source) => source.includes('*'))).toEqual(['https://*.js.stripe.com']);
  expect(sources).not.toContain('https://www.googletagmanager.com');
  expect(sources).toContain('https://maps.googleapis.com');
});
