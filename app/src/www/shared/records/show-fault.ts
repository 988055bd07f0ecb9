const FAULT = '.ng-invalid:not(form, :has(.ng-invalid))';
/** What lies on a closed tab, or behind a dialog, is hidden from everybody. */
const SHOWN_FAULT = `form ${FAULT}:not([aria-hidden='true'] *)`;
const TAB_OPENS_MS = 100;

/** Leads to the first field that keeps a form from being saved. `openTab` is given the tab on which it lies, unless that is open. */
export function showFault(openTab?: (index: number) => void): void {
  const tabs = Array.from(document.querySelectorAll('mat-tab-body'));
  if (!document.querySelector(SHOWN_FAULT)) openTab?.(tabs.findIndex((tab) => tab.querySelector(FAULT)));
  setTimeout(() => document.querySelector<HTMLElement>(SHOWN_FAULT)?.focus(), TAB_OPENS_MS);
}
