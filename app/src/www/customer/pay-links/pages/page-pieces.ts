const PROCESSOR_TAGS = ['{StripeCardInfo}', '{PaymentProcessorComponent}'];
const NO_PROCESSOR_TAG = '<h2>Payment info not found.</h2> Add {PaymentProcessorComponent} tag to page template.';

/** A payment page: the HTML before the card entry and after it. */
export interface PagePieces {
  before: string;
  hasCardEntry: boolean;
  after: string;
}

export function onlyText(html: string): PagePieces {
  return { before: html, hasCardEntry: false, after: '' };
}

/** The template is cut before it is filled, so that no name or note can move the card entry. */
export function cutAtProcessorTag(template: string, fill: (text: string) => string): PagePieces {
  const tag = PROCESSOR_TAGS.find((candidate) => template.includes(candidate));
  if (!tag) return onlyText(NO_PROCESSOR_TAG);
  const at = template.indexOf(tag);
  return { before: fill(template.slice(0, at)), hasCardEntry: true, after: fill(template.slice(at + tag.length)) };
}

/** The page without its links to the payment page. */
export function withoutPayLinks(html: string): string {
  const page = document.createElement('template');
  page.innerHTML = html;
  for (const link of page.content.querySelectorAll('a[href*="/pay/"]')) link.remove();
  return page.innerHTML;
}
