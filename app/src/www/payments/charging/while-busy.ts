import type { StateProvider } from '@core/state/state-provider';
import { type MonoTypeOperatorFunction, tap } from 'rxjs';

/** Holds the busy flag until the request is answered or abandoned. */
export function whileBusy<T>(state: StateProvider): MonoTypeOperatorFunction<T> {
  const clear = () => (state.IsBusy = false);
  return tap({ subscribe: () => (state.IsBusy = true), next: clear, error: clear, unsubscribe: clear });
}
