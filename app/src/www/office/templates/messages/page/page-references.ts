/**
 * Finds out whether a page template is still in use and words the refusal to delete it. The
 * store's own public page settings are searched first, in the order of this list, and then the
 * attachments of its email templates. Only the first use found is reported, so a page used in
 * several places may be refused again after one is changed. Each entry pairs a store field with
 * the words for it.
 */
const PUBLIC_PAGES = [
  ['InvoicePageTemplateId', 'public invoice page template'],
  ['InvoicePaymentPageTemplateId', 'public invoice payment page template'],
  ['InvoicePaymentReceiptPageTemplateId', 'public invoice receipt page template'],
  ['TransactionPageTemplateId', 'public transaction page template'],
  ['TransactionPaymentPageTemplateId', 'public transaction payment page template'],
  ['TransactionPaymentReceiptPageTemplateId', 'public transaction receipt page template'],
] as const;

/**
 * The field names come from the list above, so a new entry there is type-checked against the store
 * as well. They are optional, which lets a caller pass just a few.
 */
type References = Partial<Record<(typeof PUBLIC_PAGES)[number][0], string | null>> & {
  EmailTemplates: readonly { AttachmentTemplateId?: string | null }[];
};

/** The refusal to delete a page template that the store still refers to. */
export function whyPageIsNeeded(pageTemplateId: string, store: References): string | undefined {
  // A field that is null or missing never equals an id, so unset public pages are passed over.
  const publicPage = PUBLIC_PAGES.find(([field]) => store[field] === pageTemplateId);
  if (publicPage) return refusal(publicPage[1], 'Settings -> Store -> Public pages');
  const isAttached = store.EmailTemplates.some(({ AttachmentTemplateId }) => AttachmentTemplateId === pageTemplateId);
  return isAttached ? refusal('an email attachment', 'Settings -> Email templates') : undefined;
}

/**
 * `kind` follows the word "as" in the sentence, so it brings its own article where it needs one,
 * as in "an email attachment".
 */
function refusal(kind: string, menuPath: string): string {
  return `This template is referenced as ${kind} and cannot be deleted. Navigate to "${menuPath}" to select another template and then try again."`;
}
