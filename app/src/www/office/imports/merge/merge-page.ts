/*
 * Shows the merge tabs and controls how the user leaves them. The route's guard calls leave(),
 * which ends a running merge and, if any request was sent, turns the exit into a redirect to the
 * PIN pad with a store that has no id. ngOnDestroy then clears what is left of the session's store
 * user.
 */
import { Component, inject, type OnDestroy } from '@angular/core';
import { type GuardResult, Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { MERGE_KINDS } from './merge-kinds';
import { MergeService } from './merge-service';
import { MergeTab } from './merge-tab';

@Component({
  selector: 'merge',
  imports: [KIT, MergeTab],
  templateUrl: './merge-page.html',
  host: { class: 'page' },
})
export class MergePage implements OnDestroy {
  readonly #auth = inject(AuthProvider);
  readonly #factory = inject(ModelFactory);
  readonly #mergeService = inject(MergeService);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly kinds = MERGE_KINDS;
  #isReloading = false;

  constructor() {
    // The service belongs to the route and may outlive a page, so flags of an earlier visit are
    // cleared.
    this.#mergeService.hasMerged = this.#mergeService.hasSucceeded = false;
  }

  /** After a merge every way out leads to the PIN pad, whose guard loads the store anew. */
  async leave(): Promise<GuardResult> {
    const state = this.#state;
    // Waits for the last reply, so both flags are final when read below.
    await this.#mergeService.stop();
    // The redirect passes this guard again, and #isReloading lets it through. A failed merge
    // reloads too, only without the toast.
    if (!this.#mergeService.hasMerged || this.#isReloading || !this.#auth.IsLoggedIn) return true;

    this.#isReloading = true;
    if (this.#mergeService.hasSucceeded) this.#toasts.toast('Merge completed, updating store settings...');
    // A new object, so that whatever follows the store starts afresh: the order counters have moved.
    state.Store = Object.assign(this.#factory.createStore(), state.Store, { StoreId: '' });
    state.imageLibraryLoaded = false;
    return this.#router.parseUrl(`${state.appRoot}pin`);
  }

  ngOnDestroy(): void {
    if (!this.#isReloading) return;
    this.#state.timeOutSub?.unsubscribe();
    this.#state.currentStoreUser = undefined;
  }
}
