/*
 * Offers the entries for one transaction and turns a choice into an output. `groups` gathers the
 * user, register, store and connection, and lets `menuGroups` pick the entries. An entry then goes
 * one of two ways by its action: `subMenuOf` finds the further menu that it opens, or `choose`
 * runs its command. Some commands first pass a refusal or a question, and emit only once that is
 * behind them.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { ExtraField } from '@model/company/extra-field';
import type { Contact } from '@model/contact/contact';
import type { EmailTemplate } from '@model/templates/email-template';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import type { PrintTemplate } from '@model/templates/print-template';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import type { Transaction } from '@model/transaction/transaction';
import { ClickStopPropagation } from '@shared/directives/click-stop-propagation';
import { KIT } from '@shared/kit';
import { ExtraFieldIdsToExtraFieldsPipe, StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { HttpRequestMenu } from '@shared/template-menus/http-request-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { TextMessageMenu } from '@shared/template-menus/text-message-menu';
import { VerticalDivider } from '@shared/vertical-divider/vertical-divider';
import { Refusals } from '../actions/refusals';
import { SavedTransactions } from '../actions/saved-transactions';
import { type MenuAction, type MenuEntry, menuGroups, type MenuMode, type SubMenu } from './menu-layouts';

/** Offers what the store user may do with a transaction, and raises the choice. `PerformActions` carries it out. */
@Component({
  selector: 'transaction-menu',
  imports: [
    ClickStopPropagation,
    EmailMenu,
    ExtraFieldIdsToExtraFieldsPipe,
    HttpRequestMenu,
    KIT,
    PrintMenu,
    StoreIdToNamePipe,
    TextMessageMenu,
    VerticalDivider,
  ],
  templateUrl: './transaction-menu.html',
  styleUrl: './transaction-menu.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TransactionMenu {
  readonly currentTransaction = input<Transaction | null>();
  readonly mode = input<MenuMode>('menu');
  readonly fontSize = input<'small' | 'large'>('small');

  readonly onMarkDone = output();
  readonly onMarkCollected = output();
  readonly onEdit = output<EditAction>();
  readonly onVoid = output();
  readonly onRefundReturn = output();
  readonly onConfirm = output();
  readonly onDuplicate = output();
  readonly onDelete = output();
  readonly onPrintTransaction = output<PrintTemplate>();
  readonly onEmailTransaction = output<EmailTemplate>();
  readonly onTextMessageTransaction = output<TextMessageTemplate>();
  readonly onSendHttpRequestTransaction = output<HttpRequestTemplate>();
  readonly onSetExtraField = output<ExtraField>();
  readonly onOutsourceTransaction = output<string>();
  readonly onCustomerDetails = output<Contact>();

  protected readonly state = inject(StateProvider);
  protected readonly ExtraFieldTarget = ExtraFieldTarget;
  protected readonly Type = TemplateType;
  /**
   * Required queries throw when read before the view exists, so `#subMenus` holds functions that
   * read them later, not their values.
   */
  private readonly print = viewChild.required(PrintMenu);
  private readonly email = viewChild.required(EmailMenu);
  private readonly text = viewChild.required(TextMessageMenu);
  private readonly api = viewChild.required(HttpRequestMenu);
  private readonly extraFieldsMenu = viewChild.required<MatMenu>('extraFieldsMenu');
  private readonly outsourceMenu = viewChild.required<MatMenu>('outsourceMenu');

  readonly #saved = inject(SavedTransactions);
  readonly #refusals = inject(Refusals);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #storeNames = inject(StoreIdToNamePipe);

  /**
   * The declared type allows a lookup with any action, while `satisfies` makes the compiler insist
   * on an entry for each `SubMenu`. The commands below are checked in the same way against the
   * remaining actions.
   */
  readonly #subMenus: Partial<Record<MenuAction, () => MatMenu>> = {
    print: () => this.print().printMenu(),
    email: () => this.email().emailMenu(),
    text: () => this.text().textMessageMenu(),
    api: () => this.api().httpRequestMenu(),
    extraFields: () => this.extraFieldsMenu(),
    outsource: () => this.outsourceMenu(),
  } satisfies Record<SubMenu, unknown>;

  readonly #commands: Partial<Record<MenuAction, (sale: Transaction) => unknown>> = {
    // `lacks` is asked first: a true answer ends the expression, and only a false one lets the
    // event go out. This matters for the quick icons, which appear without regard to the role's
    // right to mark.
    markDone: () => this.#refusals.lacks('canMarkAllDone') || this.onMarkDone.emit(),
    markCollected: () => this.#refusals.lacks('canMarkAllCollected') || this.onMarkCollected.emit(),
    edit: (sale) => this.#edit(sale, 'Edit'),
    pay: (sale) => this.#edit(sale, 'Pay'),
    continue: (sale) => this.#edit(sale, 'Continue'),
    convert: (sale) => this.#edit(sale, 'Convert'),
    duplicate: () => this.onDuplicate.emit(),
    info: (sale) => this.#infoClicked(sale),
    confirm: () => this.onConfirm.emit(),
    refund: () => this.onRefundReturn.emit(),
    void: (sale) => this.#voidTransaction(sale),
    delete: () => this.onDelete.emit(),
    // Returning is outsourcing to the owner: the sale's own store goes out through the same event
    // that carries a store to outsource to.
    returnOutsourced: ({ StoreId = '' }) => this.onOutsourceTransaction.emit(StoreId),
  } satisfies Record<Exclude<MenuAction, SubMenu>, (sale: Transaction) => unknown>;

  protected groups(sale: Transaction): MenuEntry[][] {
    // Any of these may be unset. Without a user the role is an empty object that grants nothing,
    // and without a company the count of 0 keeps outsourcing away.
    const { currentStoreUser, currentRegister, Store, Company } = this.state;
    return menuGroups(this.mode(), {
      sale: this.#saved.watch(sale),
      role: currentStoreUser?.Role ?? {},
      register: currentRegister,
      storeId: Store?.StoreId,
      storeCount: Company?.Stores.length ?? 0,
      isOnline: this.#connection.IsOnline,
      storeName: (storeId) => this.#storeNames.transform(storeId),
    });
  }

  protected get isPhone(): boolean {
    return this.state.currentViewSize === ViewSize.XS;
  }

  /**
   * Null means that the action opens no further menu, so its entry is one for `choose`.
   */
  protected subMenuOf({ action }: MenuEntry): MatMenu | null {
    return this.#subMenus[action]?.() ?? null;
  }

  /**
   * An action with a further menu has no command, so choosing its entry does nothing here.
   */
  protected choose({ action }: MenuEntry, sale: Transaction): void {
    this.#commands[action]?.(sale);
  }

  protected setExtraField(field: ExtraField): void {
    this.#log.log('Setting extra fields...');
    this.onSetExtraField.emit(field);
  }

  /**
   * Serves Edit, Pay, Continue and Convert alike. A sale closed to the user ends it at once. After
   * that, an expired quote needs a yes before anything is emitted, except for Continue, which goes
   * straight on.
   */
  #edit(sale: Transaction, action: EditAction): void {
    if (this.#refusals.isClosedToUser(sale)) return;
    if (action === 'Continue' || !isExpiredQuote(sale)) return this.onEdit.emit(action);
    this.#dialogs
      .showYesNo('Quote expired', 'This quote has been expired. Are you sure you want to convert it to an invoice?')
      .subscribe((isSure) => isSure && this.onEdit.emit(action));
  }

  #voidTransaction(sale: Transaction): void {
    // An unfinished void may be completed even on a sale closed to the user. It is tested first,
    // so `isClosedToUser` isn't even asked then.
    if (sale.isVoidUnfinished || !this.#refusals.isClosedToUser(sale)) this.onVoid.emit();
  }

  #infoClicked({ StoreId }: Transaction): void {
    // The store's name is escaped before it joins the text, so a character such as < in it can't
    // begin a tag where the message is shown as HTML.
    const text = `This transaction belongs to "${escapeHtml(this.#storeNames.transform(StoreId))}" store.`;
    this.#dialogs.showMessage('Belongs to different store', text);
  }
}

/**
 * The difference is cut to whole minutes: 59 seconds past the expiry give 0 and the quote still
 * holds, while 60 seconds give 1 and it has expired. A quote without an expiry time never expires.
 */
function isExpiredQuote({ TransactionType: type, ExpirationDateTime: expiry }: Transaction): boolean {
  return type === TransactionType.Quote && !!expiry && dayjs().diff(expiry, 'minute') > 0;
}
