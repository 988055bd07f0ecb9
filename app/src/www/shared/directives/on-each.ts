import { effect, type Signal } from '@angular/core';
import type { Observable } from 'rxjs';

/** Follows a stream that a host hands in through an input, for as long as the component lives. */
export function onEach(stream: Signal<Observable<unknown> | undefined>, handle: () => void): void {
  effect((onCleanup) => {
    const subscription = stream()?.subscribe(handle);
    onCleanup(() => subscription?.unsubscribe());
  });
}
