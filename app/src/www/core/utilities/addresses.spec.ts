/*
 * Checks which brand's domain a host name yields.
 */
import { settings } from '@www/environments/settings';
import { actAsBuild } from '@www/testing/act-as-build';
import { expect, it } from 'vitest';
import { domainOfHost } from './addresses';

const { kemrith, quillora, vendaro } = settings.brands;

// Without its first label, "one.dot" leaves just "dot", fewer than two labels, so the build's own
// domain decides.
it.each([
  [`store.${kemrith.domain}`, kemrith],
  ['localhost', quillora],
  ['one.dot', quillora],
  [`a.store.${kemrith.domain}`, vendaro],
])("tells the brand of the host %s in Quillora's web build", (hostName, brand) => {
  actAsBuild({ domain: quillora.domain });
  expect(domainOfHost(hostName)).toBe(brand.domain);
});
