/*
 * Lets the user count the till of this device's register and ends its trading period. A load sets
 * the period, with one uncounted row for each payment method, and the counts entered so far; the
 * rows on screen are computed from both. Closing goes through checks that refuse, then questions
 * that the user may override, then one save. Only an answered save clears the stored counts and
 * the notes and starts the next period; a refused one reloads the figures, and other failures
 * leave them as they are.
 */
import { Component, computed, DestroyRef, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { errorMessage } from '@core/utilities/error-message';
import { escapeHtml } from '@core/utilities/escape-html';
import { getUnique } from '@core/utilities/lists';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { countedMethod, ownPaymentMethods } from '@model/payment-method/store-methods';
import type { ClosurePaymentGroup } from '@model/register/closure-payment-group';
import type { RegisterClosure } from '@model/register/register-closure';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { NOT_SAVED } from '@shared/records/record-writer';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { ClosureRows, type Count } from '../closure-rows/closure-rows';
import { CloseRegisterService } from './close-register-service';
import { periodRows, withCount, withCounts } from './period-rows';

const REFUSAL_TOAST_MS = 7000;
/** So soon after the last closure, an empty one is hardly meant. A day without a payment is closed like any other. */
const SECOND_CLOSING_HOURS = 12;

interface Period {
  RegisterId: string;
  /**
   * Date of the last closure, or the start of the loading day when the register has none yet.
   */
  OpeningDate: Dayjs;
  /** When the payments were loaded: those taken while the till is counted belong to the next period. */
  ClosureDate: Dayjs;
  /** The last closure was made within these hours. */
  followsClosing: boolean;
  /**
   * Each has its transaction joined on, which the reply delivers beside it.
   */
  allPayments: Payment[];
  /** As they are before anything is counted. */
  rows: ClosurePaymentGroup[];
}

/** It would stand in no report of these days, and the cash that it counts would be gone from the next closure. */
function wrongClock({ ClosureDate, OpeningDate }: Period): string {
  // The order of the two dates decides which text each ends up in: the closure date was read from
  // the clock, the opening date comes from the last closure.
  const [now, last] = [ClosureDate, OpeningDate].map((time) => time.format('L LT'));
  return (
    `By this device's clock it is ${now}, but the register was last closed at ${last}. Correct the clock, then refresh the figures. ` +
    'If the clock is right, the last closure was made while it was wrong: delete that closure in the register report, under its date.'
  );
}

/** Ends the trading period of this device's register. */
@Component({
  selector: 'close-register',
  imports: [ClosureRows, KIT],
  templateUrl: './close-register.html',
  host: { class: 'page' },
})
export class CloseRegister {
  readonly #actions = inject(ActionsProvider);
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #service = inject(CloseRegisterService);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly state = inject(StateProvider);
  protected readonly load = new LatestLoad();
  /**
   * Undefined after a switch of register or a closure, until the load is done. A plain refresh
   * keeps the old figures here until the new ones replace them.
   */
  protected readonly period = signal<Period | undefined>(undefined);
  /**
   * Only what was entered, at most one entry for each method that was edited here; recorded sums
   * stay in the period's rows.
   */
  readonly #counts = signal<readonly Count[]>([]);
  protected readonly groupedPayments = computed(() => withCounts(this.period()?.rows ?? [], this.#counts()));
  protected readonly notes = signal('');
  protected readonly registerId = computed(() => this.state.currentRegister?.RegisterId);
  private readonly rows = viewChild(ClosureRows);
  /**
   * Covers the questions as well as the save, so a second press while a dialog is open does
   * nothing.
   */
  readonly #isClosing = signal(false);
  /**
   * Stays with the figures on screen: it tells how many sales they may lack, even after those have
   * been sent.
   */
  #unsentWhenRead = 0;
  protected readonly isBusy = computed(() => this.state.IsBusy || this.#isClosing());

  constructor() {
    // The register can be switched while the page is open.
    effect(() => {
      // Read only to make the register's id the dependency of this effect. The load runs
      // untracked, or a signal that it reads on its way could start it again.
      this.registerId();
      untracked(() => void this.#startPeriod());
    });
  }

  protected async update({ keepCounts = true } = {}): Promise<void> {
    const RegisterId = this.registerId();
    if (!RegisterId) return;
    const loaded = await this.load.run(this.#read(RegisterId, keepCounts));
    // Without a result the earlier period and counts stay together; setting just one of them would
    // lay counts over the wrong figures.
    if (!loaded) return;
    this.period.set(loaded.period);
    this.#counts.set(loaded.counts);
  }

  protected count(count: Count): void {
    this.#counts.update((counts) => withCount(counts, count));
    // Saved after the update, so the stored state holds the whole merged list. The next load reads
    // it back, which is how counts survive a refresh.
    this.#service.saveState(this.period()?.RegisterId, this.#counts());
  }

  protected async closeRegister(): Promise<void> {
    const period = this.period();
    if (!period || this.isBusy()) return;
    if (!this.#connection.IsOnline) {
      this.#toasts.toastError('The register cannot be closed while offline.');
      return;
    }
    if (period.ClosureDate.isBefore(period.OpeningDate)) {
      this.#dialogs.showWarning('Check the clock', wrongClock(period));
      return;
    }
    // Also refuses while the rows are not rendered, since their fields cannot be checked then.
    if (!this.rows()?.isReadable) {
      this.#toasts.toastError('A count is not an amount. Please correct it.');
      return;
    }

    this.#isClosing.set(true);
    // The flag is reset even when the save throws; otherwise the page would stay busy.
    const outcome = await this.#save(period).finally(() => this.#isClosing.set(false));
    // Nothing comes back when the user chose to wait at one of the questions.
    if (!outcome) return;
    if (outcome.kind === 'refused') {
      // Another device may have closed these payments meanwhile.
      this.#toasts.toastError(errorMessage(outcome.error), '', REFUSAL_TOAST_MS);
      // The stored counts are read back with the new figures, so the till need not be counted
      // again.
      return this.update();
    }
    const { kind, reply } = outcome;
    // Period, counts and notes are left in place, so the user can press again.
    if (kind !== 'answered' || !reply) return void this.#toasts.toastError(NOT_SAVED);

    // Has to come before the next load, which would otherwise bring the counts of the closed
    // period into the new one.
    this.#service.deleteState(period.RegisterId);
    this.notes.set('');
    // Not awaited yet: the closed period is dropped at once, while the toast and the actions need
    // not wait for the load.
    const nextPeriod = this.#startPeriod();
    this.#toasts.toast('Register closed successfully.');
    // Works on the closure as the reply gives it, not on the one that was sent.
    this.#actions.processRegisterClosureActions(filled(this.#factory.createRegisterClosure(), reply));
    await nextPeriod;
  }

  protected async cancelClosure(): Promise<void> {
    const isSure = await this.#dialogs.confirm({
      title: 'You have unsaved data',
      text: 'Are you sure you want to clear all fields and start over?',
      yes: 'Yes, start over',
    });
    if (!isSure) return;
    this.#service.deleteState(this.registerId());
    this.notes.set('');
    // The stored counts were just deleted; with keepCounts off the load starts from an empty list
    // without asking for them.
    await this.update({ keepCounts: false });
  }

  /** Nothing when the user would rather have the figures complete. */
  async #save(period: Period) {
    const closes = (title: string, text: string) =>
      this.#dialogs.confirm({ title, text, yes: 'Close anyway', no: 'Wait' });
    // The larger number counts. With 3 unsent at loading and 0 now, the figures still lack those
    // 3, so the question is asked with 3.
    const unsent = Math.max(this.#unsentWhenRead, await this.#countUnsent());
    const question =
      `${unsent} sale(s) of this device had not been sent when these figures were loaded, so their payments may be ` +
      'missing. Refresh the figures before you close.';
    if (unsent && !(await closes('Close without unsent sales?', question))) return undefined;
    const { begun, owners } = await this.#paidInCarts(period.RegisterId);
    // The sign picks the wording and the amount is shown without it: -20 reads as 20 paid out.
    const taken = `${this.#utilities.formatCurrency(Math.abs(begun), true)} was ${begun < 0 ? 'paid out' : 'taken'} here`;
    const advice = `${taken} for a sale that is still in the cart${owners && ` of ${owners}`}, so these figures lack it. Finish or park that sale, then refresh the figures.`;
    if (begun && !(await closes('Close with a sale half paid?', advice))) return undefined;
    // It may be the second press for a period that is closed already, and would be reported short by its whole float.
    const isRepeated = period.followsClosing && !period.allPayments.length && !unsent && !begun;
    const nothing = 'Nothing has been paid at this register since the last closure.';
    if (isRepeated && !(await closes('Close an empty period?', nothing))) return undefined;
    // The closure is built only after the last question, because building it strips the payments'
    // transactions. Whoever chooses to wait keeps the period as it was loaded.
    return this.#busy.during(this.#closureOf(period).saveWithOutcome({ cloudOnly: true }));
  }

  /**
   * A failed read counts as 0, so it stops neither the load nor the closing.
   */
  async #countUnsent(): Promise<number> {
    return (await this.#storage.getUnsynced('Transactions').catch(() => [])).length;
  }

  /**
   * What this device has taken at the register for sales that are not saved yet, also in its other windows, and who else
   * has them in the cart: after a reload, such a sale comes back to its own user alone.
   */
  async #paidInCarts(registerId: string): Promise<{ begun: number; owners: string }> {
    const { currentStoreUser, currentTransaction: current, Store } = this.state;
    const stored = await this.#storage
      .getModified<SavedTransaction>('Transactions', Store?.StoreId ?? '')
      .catch(() => []);
    // The current sale may also be among the stored ones. Its stored copy is left out and the one
    // in memory is added below, so its payments count once.
    const left = stored.filter((row) => row.TransactionId !== current?.TransactionId);
    // A payment without an Id is taken as not saved yet. One made at another register does not
    // concern this till.
    const taken = ({ Payments }: Pick<Row<Transaction>, 'Payments'>) =>
      (Payments ?? []).filter((own) => !own.Id && own.RegisterId === registerId);
    // Names are needed only for sales that hold such a payment and that the current user does not
    // have in the cart.
    const others = left.filter((sale) => taken(sale).length && !sale.cartOf?.includes(currentStoreUser?.UserId ?? ''));
    // Escaped because the names become part of a dialog's text. Someone with several such sales is
    // named once.
    const names = others
      .flatMap(({ cartOf }) => cartOf ?? [])
      .map((userId) => escapeHtml(Store?.getDisplayNameByUserId(userId) ?? ''));
    // Rounded, so that a rest of adding fractions, as in 0.1 + 0.2 - 0.3, does not count as money
    // taken and raise a question.
    return {
      begun: roundToCents(sumOf([...left, ...(current ? [current] : [])].flatMap(taken), ({ Amount }) => Amount)),
      owners: getUnique(names).join(', '),
    };
  }

  /** Drops what is shown, so that nothing can be closed until the new period has loaded. */
  async #startPeriod(): Promise<void> {
    this.period.set(undefined);
    this.#counts.set([]);
    this.load.status.set('loading');
    // The page may have been left while the closure was being saved; then there is nothing to load
    // for.
    if (!this.#destroyRef.destroyed) await this.update();
  }

  async #read(RegisterId: string, keepCounts: boolean) {
    // Counted before the figures are requested. A sale that is sent while the request runs may
    // miss the reply, and a later count would no longer include it.
    this.#unsentWhenRead = await this.#countUnsent();
    // A stream that ends without a value gives null here instead of an error.
    const reply = await firstValueFrom(this.#service.GetLastClosure(RegisterId), { defaultValue: null });
    if (!reply) return null;

    const ClosureDate = dayjs();
    const lastClosing = reply.registerClosure && dayjs(reply.registerClosure.ClosureDate);
    const OpeningDate = lastClosing ?? ClosureDate.startOf('day');
    // The difference is in whole hours, cut off: 11 h 59 min gives 11 and still follows, 12 h no
    // longer does. A negative one also passes, but closeRegister stops at such a clock earlier.
    const followsClosing = !!lastClosing && ClosureDate.diff(lastClosing, 'hour') < SECOND_CLOSING_HOURS;
    const allPayments = fillAll(
      this.#factory.createPayment,
      reply.payments.map(({ Payment, Transaction }) => ({ ...Payment, Transaction })),
    );
    const { currentRegister, Store } = this.state;
    // The mapped method serves the sums of the rows only; the payments in the period keep their
    // own.
    const counted = allPayments.map((payment) => ({
      PaymentMethodId: countedMethod(payment, Store),
      Amount: payment.Amount,
    }));
    const rows = periodRows(currentRegister?.RegisterPaymentMethods ?? [], ownPaymentMethods(Store), counted);
    return {
      period: { RegisterId, OpeningDate, ClosureDate, followsClosing, allPayments, rows },
      counts: keepCounts ? await this.#service.loadState(RegisterId) : [],
    };
  }

  #closureOf({ RegisterId, OpeningDate, ClosureDate, allPayments }: Period): RegisterClosure {
    // Must run before the payments are turned into text below, so that what it removes does not go
    // along.
    for (const payment of allPayments) payment.Transaction?.removeAddedObjects();
    return Object.assign(this.#factory.createRegisterClosure(), {
      RegisterId,
      OpeningDate,
      ClosureDate,
      ClosedByUserId: this.state.currentStoreUser?.UserId,
      ClosureNotes: this.notes() || undefined,
      PaymentGroups: Utilities.stringify(this.groupedPayments()),
      Payments: Utilities.stringify(allPayments),
    });
  }
}
