/*
 * Lets the user choose what to copy from the business kept in StateProvider, and sends that choice
 * to the back-end as one long request. importStore() checks the choice and guards against a second
 * run, #import() sends the request and judges its outcome, and #query() puts the choices into the
 * address. After a success the store is loaded anew, since its data has changed on the server. The
 * busy flag is shared through IS_IMPORTING and so outlasts this component.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { MatListModule } from '@angular/material/list';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StoreReload } from '@core/session/store-reload';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Tax } from '@model/catalogue/tax';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { KIT } from '@shared/kit';
import { CatalogueDeletion } from '@www/office/catalogue/catalogue-deletion';
import { firstValueFrom, of, switchMap, timer } from 'rxjs';
import { NO_REPLY } from '../no-reply';
import { IS_IMPORTING } from './is-importing';
import { TaxChoice } from './tax-choice';

/**
 * The numbers serve only to tell the options apart here; the request names each one by its own
 * parameter.
 */
enum ImportOption {
  Items = 0,
  PrintTemplates = 1,
  EmailTemplates = 2,
  TextMessageTemplates = 3,
  PageTemplates = 4,
  PredefinedNotes = 5,
}

/**
 * In the order of display, which differs from that of the enum.
 */
const OPTIONS = [
  { value: ImportOption.Items, text: 'Items, attributes, categories and layouts' },
  { value: ImportOption.PredefinedNotes, text: 'Predefined notes' },
  { value: ImportOption.PrintTemplates, text: 'Print templates' },
  { value: ImportOption.PageTemplates, text: 'Page templates' },
  { value: ImportOption.TextMessageTemplates, text: 'Text message templates' },
  { value: ImportOption.EmailTemplates, text: 'Email templates' },
];

const MANY_ITEMS = 300;
const TOO_MANY_ITEMS = `<p>You have over ${MANY_ITEMS} items and importing this store will add those items to your setup.</p>
  <p>If you have imported incorrectly, you can delete all items.</p>
  <p>Would you like to delete all items? You cannot undo this action</p>`;
/** The back-end reports no progress, so the bar shows the time that has passed. */
const PERCENT_MS = 2000;

/** Copies the set-up of the chosen business into this store. */
@Component({
  selector: 'getting-started',
  imports: [KIT, MatListModule, PAGE_STEPS, TaxChoice],
  templateUrl: './getting-started.html',
  styles: '.option { display: block; line-height: 1.2; white-space: normal; }',
  host: { class: 'page' },
})
export class GettingStartedComponent {
  readonly #busy = inject(Busy);
  readonly #deletion = inject(CatalogueDeletion);
  readonly #http = inject(HttpServiceProvider);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #reload = inject(StoreReload);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly OPTIONS = OPTIONS;
  /**
   * Read once on creation, so the business must be in the state before this page opens.
   */
  protected readonly title = this.state.importingDemoBusiness?.Title;
  protected readonly selectedTaxes = signal<Tax[]>([]);
  protected readonly importOptions = signal<ImportOption[]>([]);
  protected readonly defaultEmail = signal('');
  /**
   * 1 asks for the register to be imported too; any other value leaves it out.
   */
  protected readonly registerChoice = signal(1);
  protected readonly isBusy = inject(IS_IMPORTING);
  /**
   * The timer counts up by one every two seconds, so a minute shows as 30. When the import ends,
   * switchMap drops the timer and the bar returns to 0. A page opened again during an import
   * starts counting from 0.
   */
  protected readonly loadedPercentage = toSignal(
    toObservable(this.isBusy).pipe(switchMap((isBusy) => (isBusy ? timer(0, PERCENT_MS) : of(0)))),
    { initialValue: 0 },
  );

  /**
   * The address is needed only for email templates; without them, whatever was typed does not
   * block the import.
   */
  protected readonly asksForEmail = computed(() => this.importOptions().includes(ImportOption.EmailTemplates));
  protected readonly areOptionsValid = computed(
    () => !this.asksForEmail() || this.state.emailPattern.test(this.defaultEmail()),
  );

  protected async importStore(): Promise<void> {
    if (this.isBusy()) return;
    // All that came would be a register with nothing to sell.
    if (!this.importOptions().length) return void this.#toasts.toastError('Choose what gets imported in step 2 first.');
    this.#log.log(`Importing business: ${this.title}`);
    this.#log.log('Selected options: ');
    this.#log.log(this.importOptions());
    // With 301 items or more the deletion is offered instead of the import. This run ends whatever
    // the user answers, and the import has to be started again.
    if (this.importOptions().includes(ImportOption.Items) && (this.state.Store?.Items.length ?? 0) > MANY_ITEMS) {
      await this.#deletion.deleteAll('Cannot import items', TOO_MANY_ITEMS);
      return;
    }
    this.isBusy.set(true);
    // finally() clears the flag even when the import throws; otherwise no import could start until
    // the app is reloaded.
    await this.#lock.holdDuring(this.#import()).finally(() => this.isBusy.set(false));
  }

  async #import(): Promise<void> {
    const path = `StoreImport?${this.#query()}`;
    // Not retried, because a request whose reply was lost may still have run, and a second one
    // would copy everything twice.
    const outcome = await firstValueFrom(
      this.#http.send({ method: 'POST', path, retryOnFailure: false, waitsForAnswer: true }),
    );
    if (outcome.kind === 'answered') {
      // Success is announced only once the store has loaded again.
      if (await this.#busy.during(this.#reload.openCart())) this.#toasts.toast('Data imported successfully');
    } else if (outcome.kind === 'refused') {
      this.#toasts.toastError(typeof outcome.error === 'string' ? outcome.error : 'The import was refused.');
    } else {
      // Neither answered nor refused, so it is unknown whether the import ran.
      this.#toasts.toastError(NO_REPLY, 'OK', 0);
    }
  }

  #query(): string {
    const sourceStoreId = this.state.importingDemoBusiness?.StoreId;
    const isTicked = (option: ImportOption) => this.importOptions().includes(option);
    // Each option is sent as true or false, ticked or not. The last flag is true when the source
    // is one of the user's own stores.
    return toQuery({
      sourceStoreId,
      taxIds: JSON.stringify(this.selectedTaxes().map(({ TaxId }) => TaxId)),
      importItems: isTicked(ImportOption.Items),
      importPrintTemplates: isTicked(ImportOption.PrintTemplates),
      importEmailTemplates: isTicked(ImportOption.EmailTemplates),
      importTextMessageTemplates: isTicked(ImportOption.TextMessageTemplates),
      importPredefinedNotes: isTicked(ImportOption.PredefinedNotes),
      importPageTemplates: isTicked(ImportOption.PageTemplates),
      defaultEmail: this.defaultEmail(),
      importRegister: this.registerChoice() === 1,
      duplicateThroughStoreItemsOnly: !!this.state.userStoreList?.some(({ StoreId }) => StoreId === sourceStoreId),
    });
  }
}
