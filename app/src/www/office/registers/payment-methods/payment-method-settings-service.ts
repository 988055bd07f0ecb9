/*
 * Holds the list of the store's payment methods, the one being edited and the state that its
 * editor tabs share. Links to a processor, to Stripe or to online payments can change in two ways:
 * applyLinks takes over what is already stored, and editLinks changes the edited copy until the
 * user saves. After a deletion the method is also taken out of the registers, which keep their own
 * lists.
 */
import { computed, Injectable, linkedSignal } from '@angular/core';
import { type PaymentMethod, PaymentMethodUse } from '@model/payment-method/payment-method';
import { RecordList } from '@shared/records/record-list';
import { ownPaymentMethods } from '@model/payment-method/store-methods';

const IN_USE = "Cannot delete payment method becuase it's used";

/** What ties a method to a processor, to Stripe and to online payments. */
export type Links = Pick<PaymentMethod, 'Processor' | 'StripeUserId' | 'EcommerceRegisterId'>;

@Injectable({ providedIn: 'root' })
export class PaymentMethodSettingsService extends RecordList<PaymentMethod> {
  readonly selectedPaymentMethod = this.selected;
  readonly editingPaymentMethod = this.editing;
  readonly editedId = computed(() => this.editing()?.PaymentMethodId);

  // The editor's own state starts afresh with every selection.
  readonly usedForEcommerceOnline = linkedSignal(() => !!this.editing()?.EcommerceRegisterId);
  /**
   * Follows the selection and not the edited copy, so edits to the copy do not reset what the user
   * has switched.
   */
  readonly autoAddItems = linkedSignal(() => !!this.selected()?.AutoAddItemSettings.ItemIds.length);
  /**
   * A claim ratio of 20 opens as spending, and 0 or none as collecting.
   */
  readonly loyaltyType = linkedSignal<'collect' | 'spend'>(() =>
    this.selected()?.LoyaltyPointClaimRatio ? 'spend' : 'collect',
  );

  addPaymentMethod(Name: string) {
    return this.add(Object.assign(this.modelFactory.createPaymentMethod(), { Name }));
  }

  async deletePaymentMethod(method: PaymentMethod): Promise<void> {
    if (!(await this.delete(method, { refused: IN_USE, failed: IN_USE }))) {
      // The list is drawn again after a failed deletion. The first row is chosen only if the
      // method was the selected one, so that another selection is not lost.
      this.updateNavItems({ selectFirst: this.selected() === method });
      return;
    }
    const { currentRegister, Store } = this.state;
    // The current register may be missing or may also be in the store's list. An empty array
    // stands in for a missing one, and filtering a register twice does no harm.
    for (const register of [currentRegister ?? [], Store?.Registers ?? []].flat()) {
      register.RegisterPaymentMethods = register.RegisterPaymentMethods.filter(
        ({ PaymentMethodId }) => PaymentMethodId !== method.PaymentMethodId,
      );
    }
  }

  /**
   * Finds nothing for a method outside records(), such as one of another store, or for an
   * undefined id.
   */
  find(methodId: string | undefined): PaymentMethod | undefined {
    return this.records().find(({ PaymentMethodId }) => PaymentMethodId === methodId);
  }

  /** Takes over what the back-end has changed. The store's record changes in place, because the registers hold it. */
  applyLinks(methodId: string, links: Links): void {
    const method = this.find(methodId);
    method?.updateFrom(links);
    // The record is updated first, because the open copy is then brought up to date from it. With
    // nothing being edited, the value stays empty.
    if (method) this.editing.update((edited) => edited && this.writer.open(method, edited));
    this.updateNavItems();
  }

  /** Changes the editor's copy, while it is of this method, and keeps the user's other edits. */
  editLinks(methodId: string, links: Links): void {
    const edited = this.editing();
    // The user may have moved to another method during a wait, and that one must not receive these
    // links.
    if (edited?.PaymentMethodId === methodId) this.editing.set(this.writer.edit(edited, links));
  }

  showProcessorTab(): void {
    // A loyalty method has its Loyalty tab at index 1, which moves the processor tab to 2.
    this.tabIndex.set(this.editing()?.UsedFor === PaymentMethodUse.Loyalty ? 2 : 1);
  }

  protected records(): PaymentMethod[] {
    return ownPaymentMethods(this.state.Store);
  }

  protected rowOf(method: PaymentMethod) {
    return {
      icon: iconOf(method),
      title: method.Name,
      customIcon: method.EcommerceRegisterId ? 'shopping_cart' : '',
      customIconTooltip: 'Used for Ecommerce and online transactions',
    };
  }

  protected override offeredAs() {
    return 'payment method' as const;
  }
}

function iconOf({ UsedFor, StripeUserId, Processor }: PaymentMethod): string {
  // The order matters: store credit keeps its own icon even with a processor, while a loyalty
  // method with a processor shows the card.
  if (UsedFor === PaymentMethodUse.StoreCredit) return 'redeem';
  if (StripeUserId || Processor) return 'credit_card';
  return UsedFor === PaymentMethodUse.Loyalty ? 'loyalty' : 'payments';
}
