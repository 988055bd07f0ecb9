import {
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  SecurityContext,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatDialogRef } from '@angular/material/dialog';
import { DomSanitizer } from '@angular/platform-browser';
import { detectDevice } from '@core/device/device-detector';
import { DeviceService } from '@core/device/device-service';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';
import type { Contact } from '@model/contact/contact';
import { environment } from '@www/environments/environment';
import { filter, map, type Observable, of, switchMap, tap, timer } from 'rxjs';
import { Capitalize } from '../directives/capitalize';
import { focusCue } from '../directives/focus-cue';
import { KIT } from '../kit';
import { scanWithCamera } from '../scanner/scan-with-camera';
import { CustomerLookup, mayBeChance } from './customer-lookup';
import { ItemCodes, suggestItems } from './item-search';
import { Scans } from './scans';

type Suggestion = { customer: Contact } | { item: Item } | { command: 'add' | 'viewAll' };

const CUSTOMER_SUGGESTIONS = 5;
const SEARCH_PAUSE_MS = 500;
const FOCUS_DELAY_MS = 100;

/** The "Search or scan" box: suggestions while typing, and exact look-ups on Enter. */
@Component({
  selector: 'finder',
  imports: [Capitalize, KIT, MatAutocompleteModule, ReactiveFormsModule],
  templateUrl: './finder.html',
  styleUrl: './finder.scss',
  host: {
    '[class.on-header]': 'isInBar',
    '[class.dialog-body]': 'isDialog',
    '[attr.data-codes]': 'readsCodes ? "read" : null',
  },
})
export class Finder {
  readonly label = input('Search or scan');
  readonly searchPlaceholderText = input('Customer, Item, SKU ...');
  readonly canSearchByCustomer = input(false, { transform: booleanAttribute });
  readonly canSearchByItem = input(false, { transform: booleanAttribute });
  readonly canSearchByTransaction = input(false, { transform: booleanAttribute });
  readonly canSearchBySearchId = input(false, { transform: booleanAttribute });
  readonly showAddNewCustomer = input(false, { transform: booleanAttribute });
  /** Limits customers to one store. */
  readonly storeId = input<string>();
  readonly showBusy = input(false, { transform: booleanAttribute });
  readonly onHeader = input(true, { transform: booleanAttribute });
  readonly capitalize = input(true, { transform: booleanAttribute });
  /** What a host does with a code whose look-up must not end with the box. */
  readonly readCode = input((code: string): boolean => this.lookUp(code));
  /** Each new value puts the cursor into the box. */
  readonly focus = input<unknown>();
  readonly onContactSelected = output<Contact>();
  readonly onItemSelected = output<Item>();
  readonly onItemScanned = output<Item>();
  readonly onTransactionNumberSelected = output<string>();
  readonly onFoundBySearchableId = output<Contact>();
  readonly addNewClick = output<string>();

  readonly #destroyRef = inject(DestroyRef);
  readonly #device = inject(DeviceService);
  readonly #dialog = inject(MatDialogRef, { optional: true });
  readonly #dialogs = inject(DialogProvider);
  readonly #itemCodes = inject(ItemCodes);
  readonly #log = inject(LogProvider);
  readonly #sanitizer = inject(DomSanitizer);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly customerLookup = inject(CustomerLookup);

  protected readonly box = new FormControl<string | Suggestion>('', { nonNullable: true });
  readonly #typed = this.box.valueChanges.pipe(filter((value) => typeof value === 'string'));
  readonly #text = toSignal(this.#typed, { initialValue: '' });
  protected readonly items = signal<Item[]>([]);
  readonly #answer = toSignal(
    this.#typed.pipe(
      switchMap((text) =>
        this.#search(text).pipe(map((customers) => ({ text, customers, isCutOff: this.customerLookup.isCutOff }))),
      ),
    ),
    { initialValue: { text: '', customers: [], isCutOff: false } },
  );
  protected readonly customers = computed(() => this.#answer().customers);
  /** Once the search has found nobody: offered before, a known customer would be entered twice. */
  protected readonly offersAdding = computed(
    () =>
      this.showAddNewCustomer() &&
      !!this.#text() &&
      this.#answer().text === this.#text() &&
      !this.customers().length &&
      !!this.#state.currentStoreUser?.Role.canCreateContact,
  );
  /** As it was when nobody was found. */
  protected readonly isCutOff = computed(() => this.#answer().isCutOff);
  protected readonly offersViewAll = computed(() => this.customers().length === CUSTOMER_SUGGESTIONS);
  protected readonly name = computed(() => this.label() || this.searchPlaceholderText());
  protected readonly isPhone = computed(() => this.#state.currentViewSize === ViewSize.XS);
  protected readonly offersCamera = !environment.isMobileApp && isHandheld();
  protected readonly display = (value: string | Suggestion) => (typeof value === 'string' ? value : '');
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  /** What Enter was pressed on, until the search for it has ended. */
  readonly #entered = signal('');
  /** The next code would take its place, or that of the page which it opens. */
  readonly #isLookingUp = computed(() => !!this.#entered() && this.#entered() === this.#text());

  constructor() {
    inject(Scans).offerTo({
      host: inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
      read: (code) => this.readsCodes && !this.#isLookingUp() && this.readCode()(code),
      fieldFor: () => (this.readsCodes ? this.input : undefined),
    });
    effect(() => {
      const { text } = this.#answer();
      if (text && text === this.#entered() && text === this.#text()) untracked(() => this.#takeOnlyMatch(text));
    });
    effect((onCleanup) => {
      if (this.focus() === undefined || (environment.isMobileApp && this.#device.isiOS)) return;
      const cue = focusCue(timer(FOCUS_DELAY_MS)).subscribe(() => this.input.focus());
      onCleanup(() => cue.unsubscribe());
    });
  }

  get input(): HTMLInputElement {
    return this.field().nativeElement;
  }

  /** A code is looked up as it is: no name or phone number begins with it. */
  lookUp(code: string): true {
    this.box.setValue(code);
    this.enter({ isCode: true });
    return true;
  }

  protected get readsCodes(): boolean {
    return this.focus() !== undefined || this.isDialog;
  }

  protected get isDialog(): boolean {
    return this.#dialog?.componentInstance === this;
  }

  /** A bar has no room for a floating label, so there the label shows as the placeholder until the box is entered. */
  protected get isInBar(): boolean {
    return this.onHeader() && !this.isDialog;
  }

  protected choose(suggestion: Suggestion): void {
    const text = this.#take();
    if ('customer' in suggestion) this.#selectCustomer(suggestion.customer);
    else if ('item' in suggestion) this.onItemSelected.emit(suggestion.item);
    else if (suggestion.command === 'add') this.addNewClick.emit(text);
    else void this.#viewAll(text);
  }

  /** The first look-up that takes the text ends the matter. */
  protected enter({ isCode = false } = {}): void {
    const text = this.#text();
    const isName = this.canSearchByCustomer() && /^\P{Nd}+$/u.test(text);
    if (this.canSearchByTransaction() && !isName)
      return this.onTransactionNumberSelected.emit(this.#asNumber(this.#take()));
    if (!text) return;

    // The next scan may come while the box still shows this one, and must replace it.
    this.input.select();
    const item = this.canSearchByItem() ? this.#itemCodes.find(text) : undefined;
    if (item === null) return;
    if (item) {
      this.#take();
      this.onItemScanned.emit(item);
    } else if (this.canSearchBySearchId()) {
      this.#findBySearchableId(text, isCode);
    } else {
      this.#entered.set(text);
    }
  }

  protected scan(): void {
    scanWithCamera(this.#dialogs).subscribe((code) => this.readCode()(code) || this.lookUp(code));
  }

  #search(text: string): Observable<Contact[]> {
    if (!text) {
      this.items.set([]);
      return of([]);
    }
    return timer(SEARCH_PAUSE_MS).pipe(
      switchMap(() => {
        this.#log.log(`Searching for: ${text}`);
        if (!this.canSearchByCustomer()) return of([]);
        return this.customerLookup
          .find(text, CUSTOMER_SUGGESTIONS, this.storeId() ?? '')
          .pipe(tap((found) => this.#log.log(`Customers found: ${found.map((one) => one.DisplayName).join(', ')}`)));
      }),
      // Both at once: customers who came later would push an item away from under the finger.
      tap(() => this.items.set(this.canSearchByItem() ? suggestItems(this.#state.Store?.Items ?? [], text) : [])),
    );
  }

  #findBySearchableId(id: string, isCode: boolean): void {
    const isAnswered = this.#destroyRef.onDestroy(() => {
      // Whoever has chosen from the list meanwhile misses nothing.
      if (this.#text() === id)
        this.#toasts.toastError(`The search was closed before ${id} was found. Please try again.`);
    });
    this.customerLookup
      .withSearchableId(id)
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe((contact) => {
        isAnswered();
        if (!contact && !isCode) return this.#entered.set(id);
        if (this.#text() === id) this.#take();
        if (contact) this.onFoundBySearchableId.emit(contact);
        else this.#tellNotFound(id);
      });
  }

  /** Several matches stay on the list, and so do a doubtful one and the offer to add a contact. */
  #takeOnlyMatch(text: string): void {
    this.#entered.set('');
    const customers = this.customers().map((customer) => ({ customer }));
    const [match, another] = [...customers, ...this.items().map((item) => ({ item }))];
    if (!match) this.#tellNotFound(text);
    else if (!another && !('customer' in match && mayBeChance(match.customer, text, this.#state.Store?.CountryCode)))
      this.choose(match);
  }

  #tellNotFound(text: string): void {
    this.#itemCodes.tellNotFound(text, { mayBeItem: this.canSearchByItem() });
  }

  async #viewAll(text: string): Promise<void> {
    const contact = await this.customerLookup.pickFromFullList(text, this.storeId() ?? '');
    if (this.#destroyRef.destroyed) return;
    if (contact) this.#selectCustomer(contact);
    else this.input.focus();
  }

  #selectCustomer(contact: Contact): void {
    this.#log.log(`Contact selected: ${contact.DisplayName} | ${contact.PhoneNums.join()}`);
    this.onContactSelected.emit(contact);
    this.#state.contactSelected.next(contact);
  }

  /** Hosts put the number into an address. */
  #asNumber(text: string): string {
    if (text.includes('-')) return text;
    return this.#sanitizer.sanitize(SecurityContext.URL, text.replace(/[/\\]/g, '')) ?? '';
  }

  /** Empties the box and gives what it held. */
  #take(): string {
    const text = this.#text();
    this.box.setValue('');
    return text;
  }
}

function isHandheld(): boolean {
  const { isPhone, isTablet } = detectDevice();
  return isPhone || isTablet;
}
