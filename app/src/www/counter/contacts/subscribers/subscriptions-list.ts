/*
 * Shows subscribers page by page and carries edits and deletions through to the back-end. An edit
 * opens a dialog, saves what comes back and then swaps the row, while a deletion waits for a
 * confirming toast before it removes one. Both raise the shared loading flag while the back-end
 * works, and the rows change only after it has agreed. Page and page size are kept apart from the
 * rows, so the page shown can adapt when the list shrinks.
 */
import { Component, computed, DestroyRef, inject, input, model, signal } from '@angular/core';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Subscriber } from '@model/subscriber/subscriber';
import { KIT } from '@shared/kit';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import { RecordWriter } from '@shared/records/record-writer';
import { firstValueFrom } from 'rxjs';
import { PAGE_SIZES } from '../paging/paged-rows';
import { NewEditSubscriber } from './new-edit-subscriber';

const IN_USE =
  'This subscription is used to generate some transactions and cannot be deleted. Delete the transactions first.';
const IN_USE_TOAST_MS = 5000;

/** Lists subscribers, and edits and deletes them. The list changes only with what the back-end has confirmed. */
@Component({
  selector: 'subscriptions-list',
  imports: [KIT, MatPaginator, PaginatorPipe],
  host: { class: 'page' },
  templateUrl: './subscriptions-list.html',
  styles: `
    :host {
      background: var(--mat-sys-surface);
    }

    .subscriber {
      padding-inline-end: var(--space-2);
      border-block-end: var(--app-border);
    }
  `,
})
export class SubscriptionsList {
  /**
   * Two-way, so a confirmed edit or deletion reaches the parent's list as well. Until a list is
   * set it is undefined, which the code below counts as no rows.
   */
  readonly subscribers = model<Subscriber[]>();
  readonly isLoading = model(false);
  readonly emptyText = input('No subscriptions yet.');

  protected readonly state = inject(StateProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #writer = inject(RecordWriter);

  /**
   * What the user picked, which may lie beyond the end after a deletion. `pageIndex` is the page
   * that is really shown.
   */
  readonly #chosenPage = signal(0);
  protected readonly pageSizeOptions = PAGE_SIZES;
  protected readonly pageSize = signal(PAGE_SIZES[0]);
  /** Deleting the only row of the last page leads to the page before. */
  protected readonly pageIndex = computed(() => {
    const pages = Math.ceil((this.subscribers()?.length ?? 0) / this.pageSize());
    // With 10 rows per page, 21 rows make 3 pages and the last has index 2. Deleting one leaves 2
    // pages, so index 1 is shown. An empty list has 0 pages, and the outer limit keeps the index
    // at 0 rather than -1.
    return Math.max(0, Math.min(this.#chosenPage(), pages - 1));
  });

  /** The lines of another store's subscriber are not known here, so neither is its amount. */
  protected termsOf({ StoreId, Transaction, Days: days, Months: months, Years: years }: Subscriber): string {
    const amount =
      StoreId === this.state.Store?.StoreId &&
      this.#utilities.formatCurrency(Transaction?.TotalCalculatedIncludingTax, true);
    // A count of 7 days reads "Every 7 days" and a count of 1 month "Every month". Intervals that
    // are zero or not set drop out below, as does the amount of another store.
    const intervals = Object.entries({ day: days, month: months, year: years }).map(
      ([unit, count]) => count && (count === 1 ? `Every ${unit}` : `Every ${count} ${unit}s`),
    );
    return [amount, ...intervals].filter(Boolean).join(' - ');
  }

  protected pageChanged({ pageIndex, pageSize }: PageEvent, area: HTMLElement): void {
    this.#chosenPage.set(pageIndex);
    this.pageSize.set(pageSize);
    // The new page would otherwise open at the scroll position of the old one.
    area.scrollTop = 0;
  }

  /** The back-end finds a subscriber by its key; the number in the path is always 1. */
  protected async editSubscription(listed: Subscriber): Promise<void> {
    // A click during a running save or deletion does nothing.
    if (!this.isLoading()) await this.#edit(listed, this.#writer.edit(this.#writer.open(listed), { Id: 1 }));
  }

  protected deleteSubscription(listed: Subscriber): void {
    // Nothing is deleted unless the user presses the action in the toast.
    this.#toasts
      .toast('Are you sure you want to permanently delete this subscription?', 'Delete permanently')
      .onAction()
      .subscribe(() => void this.#delete(listed));
  }

  /**
   * After a failed save this calls itself with the edited object, so the dialog opens again with
   * what was entered, until a save succeeds or the user cancels. Once the list is gone it does not
   * open again.
   */
  async #edit(listed: Subscriber, copy: Subscriber): Promise<void> {
    const dialog = this.#dialogs.openFullScreenNarrow<NewEditSubscriber, Subscriber>(NewEditSubscriber);
    dialog.componentInstance.currentSubscriber.set(copy);
    const edited = await firstValueFrom(dialog.afterClosed());
    // Cancelling gives no result, and neither does going on to the cart.
    if (!edited) return;

    const failed = 'Could not save the subscription. Please check your connection and try again.';
    const saving = this.#writer.save(edited, { failed });
    const saved = await this.#whileLoading(saving);
    // What was entered is not lost with the save.
    if (!saved) return this.#destroyRef.destroyed ? undefined : this.#edit(listed, edited);
    // The reply has no customer.
    const next = Object.assign(saved.record, { Customer: listed.Customer });
    // The row is found as the object that was opened and keeps its place. A new array is needed
    // for the signal to tell of the change.
    this.subscribers.update((all) => all?.map((other) => (other === listed ? next : other)));
  }

  async #delete(listed: Subscriber): Promise<void> {
    const answer = await this.#whileLoading(firstValueFrom(listed.delete(listed.SubscriberId)));
    // Only a plain false means that the subscription is in use. Any other empty answer counts as a
    // failed request, so the comparison must stay strict.
    if (answer === false) {
      this.#toasts.toast(IN_USE, '', IN_USE_TOAST_MS);
    } else if (answer) {
      this.subscribers.update((all) => all?.filter(({ SubscriberId }) => SubscriberId !== listed.SubscriberId));
    } else {
      this.#toasts.toastError('Could not delete the subscription. Please check your connection and try again.');
    }
  }

  /**
   * The flag is lowered on failure too, else editing would stay blocked. The result or error goes
   * on to the caller.
   */
  #whileLoading<T>(work: Promise<T>): Promise<T> {
    this.isLoading.set(true);
    return work.finally(() => this.isLoading.set(false));
  }
}
