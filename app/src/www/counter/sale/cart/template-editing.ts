import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { omit } from '@model/json-twins';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { SubscriberEdits } from '@www/counter/contacts/subscribers/subscriber-edits';
import { SaleSaver } from '../sale-saver';
import type { BundleReturn } from './bundle-return';

/** The cart also composes what is not a sale: a subscriber's template, or a bundle. Each save is true once stored. */
@Injectable({ providedIn: 'root' })
export class TemplateEditing {
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #saver = inject(SaleSaver);
  readonly #state = inject(StateProvider);
  readonly #subscriberEdits = inject(SubscriberEdits);
  readonly #toasts = inject(ToastProvider);

  async saveSubscription(): Promise<boolean> {
    const { currentSubscriber: subscriber, currentTransaction: sale, IsBusy } = this.#state;
    if (IsBusy || !subscriber || !sale) return false;
    subscriber.TransactionCopy = Utilities.stringify(sale);
    // Any `Id` makes the save an update.
    subscriber.Id = 1;
    const isCurrent = await this.#busy.during(this.#subscriberEdits.catchUp(subscriber));
    if (!(isCurrent ? await this.#saver.saveToCloud(subscriber) : this.#saver.fail())) return false;
    this.#toasts.toast('Subscription saved successfully.');
    return true;
  }

  /** Leads back to the item's page. */
  async saveBundle(): Promise<boolean> {
    const { currentBundleItem: item, currentTransaction: sale, Store: store, IsBusy } = this.#state;
    if (IsBusy || !item || !sale || !store) return false;
    // By its key the back-end knows a new bundle that is sent again.
    item.ItemId ||= newGuid();
    const stored = item.Bundle;
    item.Bundle = bundleText(sale);
    const reply = await this.#saver.saveToCloud(item);
    if (!reply) {
      item.Bundle = stored;
      return false;
    }
    const saved = filled(this.#factory.createItem(), reply);
    const listed = store.getItem(saved.ItemId);
    if (listed) listed.updateFrom(saved);
    else store.Items = [...store.Items, saved];
    item.ItemId = saved.ItemId;
    const info: BundleReturn = { bundleId: saved.ItemId, isNew: !listed };
    void this.#router.navigateByUrl(joinRoute(this.#state.appRoot, `settings/itemsettings/item/${saved.Id}`), { info });
    return true;
  }
}

function bundleText(sale: Transaction): string {
  const TransactionDetails = sale.TransactionDetails.map((line) => ({
    ...omit(line, ['Item']),
    TransactionDetailTaxes: line.TransactionDetailTaxes.map((tax) => omit(tax, ['TransactionDetailTaxId', 'Tax'])),
  }));
  return Utilities.stringify({ TransactionDetails });
}
