/*
 * Checks that a page used in both ways is refused with the public page as the reason, and that an
 * unused page gives no refusal.
 */
import { expect, it } from 'vitest';
import { whyPageIsNeeded } from './page-references';

it("names the store's own use of a page before an attachment", () => {
  const store = { TransactionPageTemplateId: 'used', EmailTemplates: [{ AttachmentTemplateId: 'used' }] };
  expect(whyPageIsNeeded('used', store)).toContain('as public transaction page template and');
  expect(whyPageIsNeeded('free', store)).toBeUndefined();
});
