import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeValue } from '@angular/platform-browser';
import { parseAddress } from '@core/device/outside-address';
import createPurifier from 'dompurify';

const TRUSTED_SCHEMES = ['http:', 'https:', 'blob:'];

const purifier = createPurifier();
purifier.addHook('afterSanitizeAttributes', (element) => {
  // A page opened from here must get no hold on the window that has the session.
  if (element.hasAttribute('target')) element.setAttribute('rel', 'noopener noreferrer');
});

/** Keeps markup, styles, pictures and links; removes everything that could run. */
export function sanitizeHtml(html: string): string {
  // FORCE_BODY keeps a style element that opens the text, as it does in most templates.
  return purifier.sanitize(html, { ADD_ATTR: ['target'], FORCE_BODY: true });
}

function trustedAddress(address: string): string {
  const scheme = address ? parseAddress(address, document.baseURI)?.protocol : undefined;
  return TRUSTED_SCHEMES.includes(scheme ?? '') ? address : 'about:blank';
}

/** Marks a value as fit to insert. Renderings hold what customers typed, so HTML is cleaned first. */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);

  transform(value: string | null | undefined, kind = ''): SafeValue {
    const text = value ?? '';
    switch (kind) {
      case 'style':
        return this.#sanitizer.bypassSecurityTrustStyle(text);
      case 'script':
        return this.#sanitizer.bypassSecurityTrustScript(text);
      case 'url':
        return this.#sanitizer.bypassSecurityTrustUrl(trustedAddress(text));
      case 'resourceUrl':
        return this.#sanitizer.bypassSecurityTrustResourceUrl(trustedAddress(text));
      default:
        return this.#sanitizer.bypassSecurityTrustHtml(sanitizeHtml(text));
    }
  }
}
