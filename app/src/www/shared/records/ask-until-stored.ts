import { newGuid } from '@core/utilities/guid';
import { firstValueFrom, type Observable } from 'rxjs';

/**
 * Asks for something new and stores it. What could not be stored is offered again, until it is given up. `key` stays the
 * same, so that a record whose reply was lost is not stored twice.
 */
export async function askUntilStored<Typed, Stored>(
  ask: (typed?: Typed) => Observable<Typed | undefined>,
  store: (typed: Typed, key: string) => Promise<Stored | undefined>,
): Promise<Stored | undefined> {
  const key = newGuid();
  let typed = await firstValueFrom(ask());
  while (typed) {
    const stored = await store(typed, key);
    if (stored) return stored;
    typed = await firstValueFrom(ask(typed));
  }
  return undefined;
}
