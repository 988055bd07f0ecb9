/*
 * Turns the view size in the application's state into computed signals. Both functions call
 * `inject`, so they need an injection context, such as a field initialiser.
 */
import { computed, inject, type Signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';

export function injectIsPhone(): Signal<boolean> {
  const state = inject(StateProvider);
  return computed(() => state.currentViewSize === ViewSize.XS);
}

/** 960 pixels and more. */
export function injectIsWide(): Signal<boolean> {
  const state = inject(StateProvider);
  // A size not yet known counts as the smallest.
  return computed(() => (state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD);
}
