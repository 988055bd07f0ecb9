import { InjectionToken, signal } from '@angular/core';

/** Outlives the page, or whoever leaves it and comes back would start the same import again. */
export const IS_IMPORTING = new InjectionToken('A store import is under way', {
  providedIn: 'root',
  factory: () => signal(false),
});
