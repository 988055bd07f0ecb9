/*
 * Runs one command on all the transactions of a single calendar column: plan a route, show them on
 * the map, print, email or export them. Each command gets its list from #found, which reads the
 * column's transactions from the board and shows an error toast when none are left, so a command
 * goes on only with a list that isn't empty. The board's event type decides the wording and
 * whether the column is one of trips. The work itself is handed to the injected providers; nothing
 * is kept here between two commands.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { EmailTemplate } from '@model/templates/email-template';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import { type ExportFormat, FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { firstValueFrom } from 'rxjs';
import type { EventType } from '../calendar-request';
import type { ScheduleColumn } from '../grid/schedule-columns';
import { RoutePlanner } from '../route/route-planner';
import { isTripCalendar } from '../trip/trip-side';
import { CalendarBoard } from './calendar-board';

const EXPORT_NAME = 'transactions_export';
/**
 * Typed as a Record over EventType, so a new event type doesn't compile until it has a plural
 * here.
 */
const KINDS: Record<EventType, string> = {
  booking: 'bookings',
  pickup: 'pickups',
  delivery: 'deliveries',
  'pickup & delivery': 'pickup & deliveries',
  due: 'dues',
};

/** A column's title, and the menu of what is done with all its transactions. */
@Component({
  selector: 'column-menu',
  imports: [EmailMenu, KIT, PrintMenu],
  templateUrl: './column-menu.html',
  styleUrl: './column-menu.scss',
})
export class ColumnMenu {
  readonly schedule = input.required<ScheduleColumn>();

  protected readonly board = inject(CalendarBoard);
  protected readonly state = inject(StateProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #emails = inject(EmailServiceProvider);
  readonly #files = inject(FileExportProvider);
  readonly #log = inject(LogProvider);
  readonly #printer = inject(PrintServiceProvider);
  readonly #routes = inject(RoutePlanner);
  readonly #toasts = inject(ToastProvider);
  readonly #transactions = inject(TransactionsListService);

  protected readonly listTemplates = [TemplateType.TransactionsList];
  protected readonly kind = computed(() => KINDS[this.board.eventType()]);
  /**
   * True for pickup, delivery and the two combined, false for booking and due.
   */
  protected readonly hasTrips = computed(() => isTripCalendar(this.board.eventType()));

  protected async calculateRoute(): Promise<void> {
    // A last route that is continued ends the command before the column is even read, so an empty
    // column isn't complained about in that case.
    if (await this.#routes.continueLastRoute()) return;
    const transactions = this.#found(hasAddress);
    if (transactions) await this.#routes.calculateRoute(transactions, this.board.eventType());
  }

  protected showOnMap(): void {
    const transactions = this.#found(hasAddress);
    if (transactions) this.#routes.showOnMap(transactions, this.board.eventType());
  }

  protected printTransactions(template: PrintTemplate): void {
    const transactions = this.#found();
    // Logged before the check, so an attempt on an empty column leaves an entry too, with
    // undefined in place of the numbers.
    this.#log.log(['Transactions to print: ', transactions?.map(({ TransactionIds }) => TransactionIds)]);
    if (transactions) void this.#printer.printTransactionsList(transactions, template);
  }

  protected emailTransactions(template: EmailTemplate): void {
    const transactions = this.#found();
    if (!transactions) return;
    const user = this.schedule().StoreUser?.User;
    // One address is enough, the user's or the template's. A column without a user can therefore
    // still be mailed when the template has a recipient, and undefined is passed on for the user's
    // address.
    if (user?.Email || template.Recipient) {
      this.#emails.emailTransactionList(transactions, template, user?.Email);
    } else if (user) {
      this.#dialogs.showMessage('No recipient found', 'No email address found for user or email template.', 'Ok');
    } else {
      const advice = 'Email template does not have a recipient. Set the recipient and try agian.';
      this.#dialogs.showMessage('No recipient', advice, 'Ok');
    }
  }

  protected async export(format: ExportFormat): Promise<void> {
    const transactions = this.#found();
    if (!transactions) return;
    const question = `Select "Summary" to export the transactions to ${format}. Selecting "Detailed", exports transactions including detailed line items.`;
    const isSummary = await firstValueFrom(
      this.#dialogs.showYesNo('Select export type', question, 'Summary', 'Detailed', 'Cancel'),
    );
    // There are three answers: true for the summary, false for the details, undefined for neither.
    // A plain falsy check here would drop the detailed export.
    if (isSummary === undefined) return;
    // The second argument is the reverse of the answer: "Detailed" gives false, so true is passed.
    const rows = this.#transactions.prepareTransactionListExport(transactions, !isSummary);
    this.#files.exportData(format, rows, EXPORT_NAME);
  }

  /** Nothing when the column has none, which the user is told. */
  #found(isWanted: (transaction: Transaction) => boolean = () => true): Transaction[] | undefined {
    // Filtered before the count, so a column whose transactions all lack an address counts as
    // empty for the route and the map, though it can still be printed.
    const transactions = this.board.getScheduleTransactions(this.schedule()).filter(isWanted);
    if (transactions.length) return transactions;
    this.#toasts.toastError(`No ${this.board.eventType()} found`);
    return undefined;
  }
}

/**
 * Either address will do, whichever side the calendar shows.
 */
function hasAddress({ PickupAddress, DeliveryAddress }: Transaction): boolean {
  return !!PickupAddress || !!DeliveryAddress;
}
