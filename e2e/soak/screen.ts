/*
 * Tells the test what a window shows, in two ways: a snapshot on request, and a stream of
 * sightings pushed out by the page itself. Both hand functions to the browser, so these can use
 * nothing from this module and can pass only serialisable values. The watching has to be set up
 * before the pages load, since an init script runs only in documents that are opened later.
 */
import type { BrowserContext, Page } from '@playwright/test';

/** A window at one glance. */
export interface Screen {
  path: string;
  isOffline: boolean;
  isBusy: boolean;
  hasMenuOpen: boolean;
  cartLines: number;
  register?: string;
  isQuote: boolean;
  /** The topmost dialog, with its enabled buttons. */
  dialog?: { component: string; text: string; buttons: string[] };
}

/**
 * One evaluation reads all the fields, so they belong to the same moment.
 */
export function glanceAt(page: Page): Promise<Screen> {
  return page.evaluate(() => {
    const dialog = [...document.querySelectorAll<HTMLElement>('mat-dialog-container')].at(-1);
    const menu = [...document.querySelectorAll('[role=menu], .cdk-overlay-pane [role=option]')].at(-1);
    // The position equals this constant only if the dialog comes later in the document and neither
    // contains the other. Such a menu lies behind the dialog and does not count as open.
    const isBehindDialog = menu && dialog && menu.compareDocumentPosition(dialog) === Node.DOCUMENT_POSITION_FOLLOWING;
    return {
      path: location.pathname,
      isOffline: document.body.textContent.includes('OFFLINE ENABLED'),
      isBusy: !!document.querySelector('mat-progress-bar:is([aria-label=Working], [aria-label=Actioning])'),
      hasMenuOpen: !!menu && !isBehindDialog,
      cartLines: document.querySelector('[aria-label=Cart] [aria-label=Lines]')?.childElementCount ?? 0,
      register: document.querySelector('shell-toolbar .user small')?.textContent.trim(),
      isQuote: /new quote/i.test(document.querySelector('sale-entry small')?.textContent ?? ''),
      dialog: dialog && {
        component: dialog.querySelector('.mat-mdc-dialog-surface > *')?.localName ?? '',
        text: dialog.textContent,
        buttons: [...dialog.querySelectorAll('button:enabled')].map((button) => button.textContent.trim()),
      },
    };
  });
}

export interface Sighting {
  kind: 'summary' | 'receipt' | 'message';
  text: string;
}

/** Reports whatever tells the person something as it appears, even if the window dies a moment later. */
export async function watchScreens(context: BrowserContext, onSight: (page: Page, seen: Sighting) => void) {
  await context.exposeBinding('reportSighting', ({ page }, seen: Sighting) => onSight(page, seen));
  await context.addInitScript(() => {
    // The binding exposed above appears on the page's window, which its type does not know.
    const { reportSighting } = window as unknown as { reportSighting: (seen: Sighting) => Promise<void> };
    const kinds: Partial<Record<string, Sighting['kind']>> = {
      'transact-review': 'summary',
      'receipt-page': 'receipt',
    };
    const tellers = [...Object.keys(kinds), 'm-dialog', 'mat-snack-bar-container', 'wizard-frame [role=status]'];
    // Remembers elements and not texts: the same message in a new element is told again, but a
    // later change within a reported element is not.
    const reported = new WeakSet<Element>();
    // Each change searches the whole document again, so text that arrives in an element already
    // there is found too.
    new MutationObserver(() => {
      for (const element of document.querySelectorAll<HTMLElement>(tellers.join())) {
        const kind = kinds[element.localName] ?? 'message';
        // A receipt brings its styles along.
        const text = (kind === 'receipt' ? element.innerText : element.textContent).replace(/\s+/g, ' ').trim();
        // An element that is still empty is not marked, so that it is reported once its text
        // arrives.
        if (reported.has(element) || !text) continue;
        reported.add(element);
        void reportSighting({ kind, text });
      }
    }).observe(document, { childList: true, characterData: true, subtree: true });
  });
}
