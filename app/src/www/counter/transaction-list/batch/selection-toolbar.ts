/*
 * Shows the actions for the ticked transactions and passes them on to BatchCommands or to the
 * printer. Which buttons appear, and with which label, is computed from the selection and the
 * rights of the current store user. Paying, collecting, processing and invoicing run through
 * setAction, which lets one run at a time and then emits acted. Printing and emailing go their own
 * way: they check the batch limit, refresh the rows and do not touch isRunning.
 */
import { Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import type { MatCheckboxChange } from '@angular/material/checkbox';
import { TemplateType } from '@core/configuration/template-type';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import type { Capabilities } from '@model/access/capabilities';
import { ContactType } from '@model/contact/contact-type';
import type { EmailTemplate } from '@model/templates/email-template';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { REFUSALS } from '@www/payments/gate/payment-verdict';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { BatchCommands } from './batch-commands';
import type { TransactionSelection } from './transaction-selection';

/**
 * Apart from the type, these are names of methods on BatchCommands: #processBatchAction looks the
 * method up by this string, so renaming one means renaming both.
 */
type BatchAction = 'process' | 'collect' | 'pay' | 'invoice';

/**
 * The limit is inclusive: 200 rows pass, 201 are refused. It does not apply to invoicing. The
 * message in #withinLimit spells the number out and has to be changed along with it.
 */
const MAX_BATCH = 200;

/** Takes the place of the list's header while rows are ticked. */
@Component({
  selector: 'selection-toolbar',
  imports: [EmailMenu, KIT, PrintMenu],
  templateUrl: './selection-toolbar.html',
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      min-block-size: calc(var(--touch-target) + var(--space-2) + 1px);
      padding-inline: var(--space-2);
      border-block-end: var(--app-border);
      background: var(--mat-sys-primary-container);
      color: var(--mat-sys-on-primary-container);
    }
    mat-checkbox {
      margin-inline-end: auto;
    }
  `,
  host: { role: 'toolbar', 'aria-label': 'Batch actions' },
})
export class SelectionToolbar {
  readonly selection = input.required<TransactionSelection>();
  /** Sorted and filtered, of all pages. Nothing when they could not be loaded. */
  readonly wholeList = input.required<() => Promise<Transaction[] | null>>();
  /**
   * False is read as a list of one customer: emailing is then offered without a group being open,
   * and a printed list gets that customer as its contact.
   */
  readonly showCustomer = input(true);
  /**
   * This date and the next are handed to the printed list; they do not narrow the selection.
   */
  readonly fromDate = input<Dayjs>();
  readonly toDate = input<Dayjs>();
  /** An action has ended, and may have changed rows. */
  readonly acted = output();

  readonly #destroyRef = inject(DestroyRef);
  readonly #state = inject(StateProvider);
  readonly #commands = inject(BatchCommands);
  readonly #printer = inject(PrintServiceProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #toasts = inject(ToastProvider);
  readonly #mayPay = computed(() => this.#may('canMarkTransactionPaid'));

  protected readonly TemplateType = TemplateType;
  /** No second action starts while one waits for a card or the back-end. */
  protected readonly isRunning = signal(false);
  /**
   * A list with mixed customers still counts as having one when the current contact is a group.
   */
  protected readonly hasCustomer = computed(
    () => !this.showCustomer() || this.#state.currentContact?.ContactType === ContactType.Group,
  );
  protected readonly mayEmail = computed(() => this.hasCustomer() && this.#may('enableManualEmails'));
  /**
   * Process and collect appear as soon as one ticked sale is tracked that way, while their "over"
   * label needs all ticked sales to be finished. With one of two tracked sales done, the button
   * still reads "Mark all done!". The invoice button depends on no right here.
   */
  protected readonly buttons = computed(() => {
    const { progressTracking, collectionTracking, allDone, allCollected, allPaid } = this.selection();
    const button = (action: BatchAction, icon: string, label: string, isOver = false, overLabel = '') => ({
      action,
      icon,
      isOver,
      label: isOver ? overLabel : label,
    });
    return [
      ...(progressTracking() && this.#may('canMarkAllDone')
        ? [button('process', 'done_all', 'Mark all done!', allDone(), 'All done')]
        : []),
      ...(collectionTracking() && this.#may('canMarkAllCollected')
        ? [button('collect', 'shopping_basket', 'Mark all collected!', allCollected(), 'All collected')]
        : []),
      ...(this.#mayPay() ? [button('pay', 'payment', 'Mark paid', allPaid(), 'All paid')] : []),
      button('invoice', 'receipt_long', 'Create bulk invoice'),
    ];
  });

  protected async selectionToggleChanged({ checked, source }: MatCheckboxChange): Promise<void> {
    if (!checked) return this.selection().deselectAll();
    // The ticked box stands for the whole list, including pages not loaded yet, so the rows are
    // fetched before they are selected.
    const sales = await this.wholeList()();
    // The click has already ticked the checkbox itself. When the list could not be loaded the
    // selection stays as it was, and the box has to be set back by hand.
    if (sales) this.selection().selectAll(sales);
    else Object.assign(source, { checked: false, indeterminate: true });
  }

  protected async setAction(action: BatchAction): Promise<void> {
    if (this.isRunning()) return;
    // Checked at the press as well as when the buttons are built, so a press without the right
    // ends in a message and not in a payment.
    if (action === 'pay' && !this.#mayPay()) {
      this.#toasts.toastError(REFUSALS.noRight);
      return;
    }
    // Set before the first await, so a second press in the meantime finds it and returns.
    this.isRunning.set(true);
    // The flag is cleared on failure too, or the toolbar would stay blocked. The rejection then
    // travels on and acted is not emitted.
    await this.#processBatchAction(action).finally(() => this.isRunning.set(false));
    // The user may have left the page during the action, and Angular throws when a destroyed
    // output emits. An action cancelled in its dialog also gets here and emits.
    if (!this.#destroyRef.destroyed) this.acted.emit();
  }

  /**
   * The limit is checked before the print job starts. Inside it the rows are refreshed first, so
   * both the customer and the printed list are based on the refreshed values.
   */
  protected print(template: PrintTemplate): void {
    const sales = this.#withinLimit();
    if (!sales) return;
    void this.#printer.atPress(async () => {
      if (!(await this.#saved.refreshAll(sales, { toChange: false }))) return;
      const contact = this.showCustomer() ? null : this.#commands.customerOf(sales);
      await this.#printer.printTransactionsList(sales, template, {
        contact,
        fromDate: this.fromDate(),
        toDate: this.toDate(),
      });
    });
  }

  /**
   * The refresh belongs here because BatchCommands.email sends the rows just as it gets them.
   */
  protected async email(template: EmailTemplate): Promise<void> {
    const sales = this.#withinLimit();
    if (sales && (await this.#saved.refreshAll(sales, { toChange: false }))) this.#commands.email(sales, template);
  }

  /**
   * A right is withheld only by an explicit false. With no store user, no role or no entry for the
   * capability the answer is true.
   */
  #may(capability: keyof Capabilities): boolean {
    return this.#state.currentStoreUser?.Role?.[capability] !== false;
  }

  /**
   * Invoicing skips the limit and unticks the rows once the invoice is saved; after the other
   * actions they stay ticked.
   */
  async #processBatchAction(action: BatchAction): Promise<void> {
    if (action === 'invoice') {
      if (await this.#commands.invoice(this.selection().selectedTransactions())) this.selection().deselectAll();
      return;
    }
    const sales = this.#withinLimit();
    // With invoice handled above, the type leaves three names, whose methods must all accept just
    // the list of sales.
    if (sales) await this.#commands[action](sales);
  }

  /**
   * Undefined means refused, after a message. An empty selection is within the limit and comes
   * back as an empty list, which callers do not treat as a refusal.
   */
  #withinLimit(): Transaction[] | undefined {
    const sales = this.selection().selectedTransactions();
    if (sales.length <= MAX_BATCH) return sales;
    this.#toasts.toastError('Maximum of 200 transactions can be selected.');
    return undefined;
  }
}
