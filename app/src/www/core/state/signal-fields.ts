import { signal } from '@angular/core';

/**
 * Puts a signal behind every field that the object has at this moment. The fields are still read
 * and written as before, but templates and `computed` values that read them now stay current.
 *
 * The fields in `notifyOnEverySet` tell their readers even when the same object is set again, which
 * is how a change made in place is published.
 */
export function backFieldsWithSignals<T extends object>(target: T, notifyOnEverySet: readonly (keyof T)[] = []): void {
  for (const field of Object.keys(target) as (keyof T)[]) {
    const equal = notifyOnEverySet.includes(field) ? () => false : Object.is;
    const value = signal(target[field], { equal });
    Object.defineProperty(target, field, {
      get: () => value(),
      set: (next: T[keyof T]) => value.set(next),
    });
  }
}
