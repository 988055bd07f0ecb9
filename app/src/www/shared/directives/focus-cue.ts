import { filter, type Observable, take } from 'rxjs';

const FIELDS = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable], [role=combobox]';

export const isField = (element: Element | null): boolean => !!element?.matches(FIELDS);

/**
 * Emits when a field is to take the focus: at the given moment, unless a quick user has gone into a field
 * by then. The rest of what they are typing would end up in the wrong place.
 */
export function focusCue(moment: Observable<unknown>): Observable<unknown> {
  const focusedBefore = document.activeElement;
  return moment.pipe(
    take(1),
    filter(() => document.activeElement === focusedBefore || !isField(document.activeElement)),
  );
}
