import { DestroyRef, Directive, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { useRegionOf } from '@core/utilities/region';
import { LinkedDocument } from '../linked-document';

/** Stands around a link's three pages. They borrow the state of a session, which must not pass for one afterwards. */
@Directive()
export abstract class LinkArea {
  constructor() {
    const state = inject(StateProvider);
    const { listener } = inject(LinkedDocument);
    const { Store, Company, currentTransaction, currentInvoice } = state;
    inject(DestroyRef).onDestroy(() => {
      listener.stop();
      Object.assign(state, { Store, Company, currentInvoice });
      state.putInHand({ currentTransaction });
      void useRegionOf(Store);
    });
  }
}
