/*
 * Shows a paged history of either the loyalty points or the in-store credits of the current
 * contact. The ledger input picks the path and the texts, and PagedRows asks for slices through
 * #load. The list is read at the start, again when another contact is selected or the current one
 * is updated, and after a transaction was opened from a row. Each reply also carries the pending
 * part of the balance, shown beside the rows.
 */
import { Component, computed, inject, input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { KIT } from '@shared/kit';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { filter, firstValueFrom, merge } from 'rxjs';
import { ContactQueries } from '../contact-queries';
import { type Page, PagedRows, type Slice } from '../paging/paged-rows';
import { PagedTable } from '../paging/paged-table';

interface LedgerRow {
  DateTimeAdded: string;
  /** Empty for a manual adjustment. */
  TransactionId?: string | null;
  TransactionNumber?: string | null;
  TransactionVoided?: boolean;
  Notes?: string | null;
  AddedByUserId?: string | null;
  Points?: number;
  Amount?: number;
  /** The back-end has moved the balance by it. */
  Applied: boolean;
}

/**
 * Both ledgers answer in this shape, and #load picks the pending field that belongs to the one
 * shown.
 */
interface LedgerReply {
  TotalCount?: number;
  PendingPoints?: number;
  PendingAmount?: number;
  Rows?: LedgerRow[];
}

/**
 * The pending sum travels with the page, so it can be read from the last reply without a second
 * call.
 */
type LedgerPage = Page<LedgerRow> & { pending: number };

const LEDGERS = {
  loyaltyPoints: {
    path: 'Contacts/GetLoyaltyPoints',
    name: 'loyalty points',
    icon: 'loyalty',
    empty: 'No loyalty points activity yet.',
  },
  inStoreCredits: {
    path: 'Contacts/GetInStoreCredits',
    name: 'in-store credits',
    icon: 'account_balance_wallet',
    empty: 'No in-store credit activity yet.',
  },
};

/** One of the current contact's balances, and the rows that moved it. */
@Component({
  selector: 'contact-ledger',
  imports: [KIT, PagedTable, UserIdToDisplayNamePipe],
  host: { class: 'page' },
  templateUrl: './contact-ledger.html',
  styleUrl: '../paging/paged-rows.scss',
})
export class ContactLedger implements OnInit {
  /**
   * Chooses an entry of LEDGERS. A required input cannot be read in the constructor, which is why
   * the first load waits for ngOnInit.
   */
  readonly ledger = input.required<keyof typeof LEDGERS>();

  protected readonly state = inject(StateProvider);
  readonly #queries = inject(ContactQueries);
  readonly #toasts = inject(ToastProvider);
  readonly #transactionDialogs = inject(TransactionDialogs);
  readonly #transactions = inject(TransactionsListService);

  protected readonly kind = computed(() => LEDGERS[this.ledger()]);
  protected readonly isPoints = computed(() => this.ledger() === 'loyaltyPoints');
  protected readonly list = new PagedRows<LedgerRow, LedgerPage>(
    (slice) => this.#load(slice),
    () =>
      this.#toasts.toastError(`Could not load the ${this.kind().name}. Please check your connection and try again.`),
  );
  /**
   * Zero until a first reply has come.
   */
  protected readonly pending = computed(() => this.list.lastReply()?.pending ?? 0);
  protected readonly pendingHint = 'Applies to the balance within a minute';

  constructor() {
    const { contactSelected, contactUpdated } = this.state;
    const balanceMoved = contactUpdated.pipe(
      filter(({ ContactId }) => ContactId === this.state.currentContact?.ContactId),
    );
    // Updates of other contacts are filtered out above, so only a new selection or a change to the
    // shown contact reloads the rows.
    merge(contactSelected, balanceMoved)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.list.reload());
  }

  ngOnInit(): void {
    void this.list.reload();
  }

  protected formatPoints(points: number | undefined): string {
    // Only gains need a sign added: 5 gives "+5", -3 gives "-3", and 0 or a missing value gives
    // "0".
    return points && points > 0 ? `+${points}` : String(points ?? 0);
  }

  protected async openTransaction(transactionId: string): Promise<void> {
    const transaction = await firstValueFrom(this.#transactions.getByTransactionId(transactionId));
    if (!transaction) return;
    await this.#transactionDialogs.open(transaction);
    // What was done with the transaction may have changed the ledger, for example by voiding it,
    // so the rows are read again.
    await this.list.reload();
  }

  async #load(slice: Slice): Promise<LedgerPage | null> {
    // Read at each load, so a reload after a new selection asks for the contact selected now.
    const contactId = this.state.currentContact?.ContactId;
    const reply = await this.#queries.ask<LedgerReply>(this.kind().path, { contactId, ...slice });
    // A failed request stays null, which keeps it apart from a contact with no activity, whose
    // page has zero rows.
    if (!reply) return null;
    const pending = this.isPoints() ? reply.PendingPoints : reply.PendingAmount;
    // Absent parts of the reply become an empty list and zeros, so the page has no gaps to handle.
    return { rows: reply.Rows ?? [], totalCount: reply.TotalCount ?? 0, pending: pending ?? 0 };
  }
}
