/*
 * Lets the user choose filters and closes the sheet with the result. The starting state comes from
 * initiallySelectedFilters on the service, and #close writes the new choice back there, so the
 * next opening begins where this one ended. Single choices are edited on copies in filters, while
 * types and categories are kept as plain lists of values. Only applyFilters turns both into one
 * list of filters.
 */
import { Component, inject, signal } from '@angular/core';
import { MatBottomSheetRef } from '@angular/material/bottom-sheet';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { transactionTypeName } from '@model/transaction/transaction-type-name';
import { KIT } from '@shared/kit';
import {
  chosen,
  filterLabel,
  PROGRESSED_CHOICE,
  type TransactionListFilter,
} from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { AllOrSome } from './all-or-some';
import { NO_CATEGORY } from './filter-rules';

const { Invoice, Quote, Booking, PickupDelivery, DropDelivery } = TransactionType;
const ALL_TYPES = [Invoice, Quote, Booking, PickupDelivery, DropDelivery];

/**
 * Makes a test for find and filter. It compares NumberValue, which identifies the filter, and not
 * NumberSelected, which is the choice made in it.
 */
const is = (code: Status) => (filter: TransactionListFilter) => (filter.NumberValue as Status) === code;

/** The sheet in which the filters of the transactions lists are chosen. It closes with them, or with nothing. */
@Component({
  selector: 'transactionFilters',
  imports: [AllOrSome, KIT],
  templateUrl: './transaction-filters.html',
  styleUrl: './transaction-filters.scss',
})
export class TransactionFilters {
  readonly #sheet = inject<MatBottomSheetRef<unknown, TransactionListFilter[]>>(MatBottomSheetRef);
  readonly #state = inject(StateProvider);
  readonly #service = inject(TransactionsListService);
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);

  protected readonly typeOptions = this.#state.transactionTypesArray.map((value) => ({
    value,
    name: transactionTypeName(value),
  }));
  /**
   * The first entry stands for lines without a category. The rule in filter-rules.ts falls back to
   * the same value, so ticking it finds them.
   */
  protected readonly categoryOptions = [
    { value: NO_CATEGORY, name: 'No category' },
    ...(this.#state.Store?.Categories ?? []).map(({ CategoryId, Name }) => ({
      value: CategoryId ?? '',
      name: Name ?? '',
    })),
  ];

  protected transactionTypes = this.#activeList(Status.TransactionTypes, ALL_TYPES);
  /**
   * Reads categoryOptions while the fields are being set up, so it has to stay below it.
   */
  protected categories = this.#activeList(
    Status.Categories,
    this.categoryOptions.map(({ value }) => value),
  );
  /** Copies, so that leaving the sheet changes nothing. */
  protected readonly filters = this.#service.selectableFilters
    .filter((filter) => this.#hasRow(filter))
    .map((filter) => {
      // Brings back the choice and person last applied. A filter that was not active gets
      // undefined for both and starts unselected.
      const { NumberSelected, Value } = this.#service.initiallySelectedFilters.find(is(filter.NumberValue)) ?? {};
      return chosen(filter, { NumberSelected, Value });
    });

  /**
   * Reading starts when the sheet is created; the list is empty until the local database answers.
   */
  private readonly groupContacts = this.#contactsOf(ContactType.Group);
  private readonly referrerContacts = this.#contactsOf(ContactType.Referrer);

  protected choicesOf({ Name, NumberValue, NumberValue2 }: TransactionListFilter) {
    // A missing or zero second value is dropped: NumberValue 70 without one gives the choices 70
    // and -70.
    return [NumberValue, NumberValue2, -NumberValue]
      .filter(Boolean)
      .map((NumberSelected) => ({ value: NumberSelected, label: filterLabel({ Name, NumberSelected }) }));
  }

  /** A second click on a choice takes it back. */
  protected filterChanged(filter: TransactionListFilter, choice: number): void {
    this.#log.log('Filter clicked');
    filter.NumberSelected = filter.NumberSelected === choice ? undefined : choice;
    // The person belonged to the previous choice, and would otherwise silently narrow the new one.
    filter.Value = undefined;
  }

  /** The label of the select that narrows a choice to one person; nothing for a choice that cannot be narrowed. */
  protected byLabel(filter: TransactionListFilter): string | undefined {
    // A person can be given for a filter's positive choice, except DONE, and for
    // PROGRESSED_CHOICE. Negative choices and an unselected filter give undefined.
    const isOwnChoice = filter.NumberSelected === filter.NumberValue && !is(Status.DONE)(filter);
    if (!isOwnChoice && filter.NumberSelected !== PROGRESSED_CHOICE) return undefined;
    return `${filterLabel(filter)} ${is(Status.PAID)(filter) ? 'to' : 'by'}`;
  }

  /**
   * Whom a choice can be narrowed to depends on the filter: groups, referrers, or otherwise the
   * users of the company. The ids end up in Value, which the rules compare with the sale.
   */
  protected peopleFor(filter: TransactionListFilter): { id?: string; name?: string; points?: number }[] {
    if (is(Status.Grouped)(filter))
      return this.groupContacts().map((group) => ({ id: group.ContactId, name: group.DisplayName }));
    if (is(Status.Referred)(filter)) {
      return this.referrerContacts().map((one) => ({
        id: one.ContactId,
        name: one.DisplayName,
        points: one.TotalPoints,
      }));
    }
    return (this.#state.Company?.Users ?? []).map((user) => ({ id: user.UserId, name: user.DisplayName }));
  }

  /**
   * Filters without a choice are left out, because passes would refuse every sale for them. Types
   * and categories add a filter only when some are unticked.
   */
  protected applyFilters(): void {
    this.#close([
      ...this.filters.filter(({ NumberSelected }) => NumberSelected),
      ...this.#listFilter(Status.TransactionTypes, this.transactionTypes, ALL_TYPES.length),
      ...this.#listFilter(Status.Categories, this.categories, this.categoryOptions.length),
    ]);
  }

  /**
   * Clears the remembered choice too, so the next opening starts with no filter.
   */
  protected clearFilters(): void {
    this.#close([]);
  }

  #close(filters: TransactionListFilter[]): void {
    this.#service.initiallySelectedFilters = filters;
    this.#sheet.dismiss(filters);
  }

  /**
   * Progress and collection get a row only if the shop tracks them. Types and categories get none
   * here, because they are held in their own fields.
   */
  #hasRow(filter: TransactionListFilter): boolean {
    if (is(Status.DONE)(filter)) return this.#state.enableProgressTracking;
    if (is(Status.COLLECTEDBYCUSTOMER)(filter)) return this.#state.enableCollectionTracking;
    return !is(Status.TransactionTypes)(filter) && !is(Status.Categories)(filter);
  }

  /**
   * No active filter means nothing was excluded, so everything starts ticked.
   */
  #activeList<T>(code: Status, all: T[]): T[] {
    return (this.#service.initiallySelectedFilters.find(is(code))?.Object as T[] | undefined) ?? all;
  }

  /**
   * Compares counts alone, which relies on values holding no duplicates and nothing from outside
   * the options. With five types, five ticked give no filter and two give one filter listing both.
   * None ticked gives a filter with an empty list, which no sale passes.
   */
  #listFilter(code: Status, values: unknown[], countOfAll: number): TransactionListFilter[] {
    if (values.length === countOfAll) return [];
    return this.#service.selectableFilters
      .filter(is(code))
      .map((filter) => chosen(filter, { NumberSelected: code, Object: values }));
  }

  /**
   * Returns the signal at once and fills it later, sorted by name. If the read fails, the error is
   * logged and the list stays empty, so the sheet remains usable.
   */
  #contactsOf(type: ContactType) {
    const contacts = signal<Contact[]>([]);
    // Being async, it also turns an error thrown while the query is built into a rejection, which
    // the handler below logs.
    const read = async () => this.#db.table<object>('Contacts').where('ContactType').equals(type).sortBy('DisplayName');
    read().then(
      (rows) => contacts.set(fillAll(this.#factory.createContact, rows)),
      (error: unknown) => this.#log.handleError(error),
    );
    return contacts.asReadonly();
  }
}
