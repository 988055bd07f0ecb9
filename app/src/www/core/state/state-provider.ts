import { computed, DOCUMENT, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { StoreUser } from '@model/access/store-user';
import type { Item } from '@model/catalogue/item';
import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';
import { TranslateService } from '@ngx-translate/core';
import { type Brand, brandOfDomain } from '@www/environments/brands';
import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import { BehaviorSubject, delay, filter, firstValueFrom, Subject, tap } from 'rxjs';
import { version } from '../../../../../package.json';
import { isIpAllowed } from '../access/ip-limit';
import { LogProvider } from '../log/log-provider';
import { Utilities } from '../utilities/utilities';
import { contentOf, type InHand, type NextInHand, NO_TASK } from './in-hand';
import { StateFields } from './state-fields';
import type { PaymentAuthorizationMessage, ThemeType } from './state-records';
import { TransactionType } from './transaction-type';
import { ViewSize } from './view-size';

const NAVIGATION_LIMIT_MS = 60_000;

function transactionTypesOf(brand: Brand): TransactionType[] {
  const { Invoice, Quote, Booking, DropDelivery, PickupDelivery } = TransactionType;
  return brand.enableProgressTracking ? [Invoice, Quote, Booking, DropDelivery, PickupDelivery] : [Invoice, Quote];
}

/**
 * The application-wide state: the values of `StateFields`, the running brand, and the streams
 * through which the areas tell each other about the session. Nothing here outlives a reload.
 */
@Injectable({ providedIn: 'root' })
export class StateProvider extends StateFields {
  readonly #router = inject(Router);
  readonly #logProvider = inject(LogProvider);
  readonly #isNavigating = signal(false);
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  readonly appRoot = environment.appRoot;
  readonly version = version;
  readonly domain = Utilities.getDomain();
  readonly host = Utilities.getHost();
  readonly serverUrl = Utilities.getServerUrl();
  readonly emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

  readonly brand = brandOfDomain(this.domain);
  readonly appName = this.brand.appName;
  readonly logoUrl = `assets/images/${this.domain}/HeadingLogo.png`;
  readonly squareLogoUrl = `assets/images/${this.domain}/LogoMinimal512.png`;
  readonly defaultTheme = this.brand.defaultTheme;
  readonly defaultThemeType: ThemeType = 'Light';
  readonly resellerId = this.brand.resellerId;
  readonly termsAndConditionsUrl = `${this.host}/help/terms-conditions`;
  readonly privacyPolicyUrl = `${this.host}/help/privacy-policy`;
  readonly appstoreLink = this.brand.appstoreLink;
  readonly googlePlayLink = this.brand.googlePlayLink;
  readonly linuxDownloadLink = `https://${this.domain}/download`;
  readonly AIChatLink = settings.AIChatLink;
  readonly UsChatLink = this.brand.UsChatLink;
  enableProgressTracking = this.brand.enableProgressTracking;
  enableDueDateTimeTracking = this.brand.enableDueDateTimeTracking;
  enableCollectionTracking = this.brand.enableCollectionTracking;
  enableAddingSubItems = this.brand.enableAddingSubItems;
  readonly transactionTypesArray = transactionTypesOf(this.brand);

  /** True when the watchdog forces the log-out. */
  readonly logoutRequest = new Subject<boolean>();
  readonly viewSizeChange = new BehaviorSubject<ViewSize | undefined>(undefined);
  readonly WindowSizeChange = new Subject<Event>();
  readonly sidenavChange = new BehaviorSubject(false);
  readonly showLiveChat = new Subject<boolean>();
  readonly itemsLoaded = new Subject<Item[]>();
  readonly PaymentAuthorization = new Subject<PaymentAuthorizationMessage>();
  readonly translationLoaded = new BehaviorSubject(false);
  readonly transactionCancelled = new Subject<true>();
  /** What waits on the device is to be sent now. */
  readonly syncRequested = new Subject<void>();
  readonly contactSelected = new Subject<Contact>();
  readonly contactUpdated = new Subject<Contact>();
  readonly currentTransactionChange = new BehaviorSubject<Transaction | undefined>(undefined);
  /** The address of each completed navigation. */
  readonly menuFocusTrap = new Subject<string>();
  readonly serviceQueueUpdate = new BehaviorSubject(0);
  readonly toggleFullScreen = new BehaviorSubject(false);
  readonly isWithStaffChange = toObservable(computed(() => this.isWithStaff));

  constructor() {
    super();
    this.#brandThePage(inject(DOCUMENT));
    this.#followViewSize();
    inject(TranslateService, { optional: true })
      ?.use('en')
      .subscribe(() => this.translationLoaded.next(true));
  }

  /** False while a kiosk's customers have the device: nothing for the staff may then be shown. */
  get isWithStaff(): boolean {
    return this.showHeader;
  }

  get isNavigating(): boolean {
    return this.#isNavigating();
  }

  /** A navigation that is still under way after a minute ends the session. */
  set isNavigating(value: boolean) {
    if (value === untracked(this.#isNavigating)) return;
    clearTimeout(this.#watchdog);
    if (value) this.#watchdog = setTimeout(() => this.logoutRequest.next(true), NAVIGATION_LIMIT_MS);
    this.#isNavigating.set(value);
  }

  /** Whatever the staff are to be told or asked unasked waits for this. */
  async staffAreBack(): Promise<void> {
    if (!untracked(() => this.isWithStaff)) await firstValueFrom(this.isWithStaffChange.pipe(filter(Boolean)));
  }

  /** To be noted before a wait whose outcome goes to `putInHand`. */
  inHand(): InHand {
    return untracked(() => ({
      sale: this.currentTransaction,
      content: contentOf(this.currentTransaction, this.currentRegister?.DefaultCustomerId),
      contact: this.currentContact,
    }));
  }

  /**
   * The one way to set the current contact, or the current sale with all that it is for: what is not given is cleared.
   * Whoever has waited says in whose place they come: false, and nothing changes, when the user has begun something else
   * since `inPlaceOf` was noted, or is saving their sale.
   */
  putInHand(next: NextInHand, inPlaceOf?: InHand): boolean {
    const isSale = 'currentTransaction' in next;
    if (inPlaceOf && isSale && !this.isCartStill(inPlaceOf)) return false;
    if (inPlaceOf && 'currentContact' in next && this.inHand().contact !== inPlaceOf.contact) return false;
    Object.assign(this, isSale && NO_TASK, next);
    return true;
  }

  /** Whether nothing has been begun with a sale since, and none is being saved. */
  isCartStill(inPlaceOf: InHand): boolean {
    const { sale, content } = this.inHand();
    const isSame = sale === inPlaceOf.sale && content === inPlaceOf.content;
    return !untracked(() => this.isSavingSale) && (!content || isSame);
  }

  /** Publishes a change made in place to `currentTransaction`. */
  refreshTransaction(): void {
    Object.assign(this, { currentTransaction: untracked(() => this.currentTransaction) });
  }

  refreshContact(): void {
    Object.assign(this, { currentContact: untracked(() => this.currentContact) });
  }

  refreshCompany(): void {
    this.Company = untracked(() => this.Company);
  }

  refreshStore(): void {
    this.Store = untracked(() => this.Store);
  }

  refreshMainMenu(): void {
    this.mainMenuLinks = untracked(() => this.mainMenuLinks);
  }

  /** Whether the store user is active and may work from this device's address. */
  mayWorkHere(storeUser: StoreUser): boolean {
    return storeUser.IsActive && isIpAllowed(storeUser.LimitAccessFromIPs, this.currentVisitorInfo?.IP);
  }

  syncUserStoreListOnAdd(storeUser: StoreUser): void {
    if (storeUser.UserId !== this.currentStoreUser?.UserId || !this.mayWorkHere(storeUser)) return;
    const listed = this.userStoreList ?? [];
    const store = this.Company?.Stores.find(({ StoreId }) => StoreId === storeUser.StoreId);
    if (store && !listed.some(({ StoreId }) => StoreId === store.StoreId)) {
      this.userStoreList = [...listed, store];
    }
  }

  syncUserStoreListOnRemove(userId: string, storeId: string): void {
    if (userId !== this.currentStoreUser?.UserId) return;
    this.userStoreList = this.userStoreList?.filter(({ StoreId }) => StoreId !== storeId);
  }

  #brandThePage(page: Document): void {
    page.title = `${this.appName} Cloud Based Point of Sale (POS) & Store Management`;
    page.getElementById('favicon')?.setAttribute('href', `assets/images/${this.domain}/favicon.png`);
  }

  #followViewSize(): void {
    this.viewSizeChange
      .pipe(
        filter((size) => size !== undefined),
        tap((size) => {
          this.#logProvider.log('View size changed...');
          this.currentViewSize = size;
        }),
        delay(0),
        takeUntilDestroyed(),
      )
      .subscribe((size) => {
        const isOnPinPad = this.#router.url.includes(`${this.appRoot}pin`);
        this.showLeftSideNav = size > ViewSize.MD && !isOnPinPad && !!this.currentStoreUser && this.isWithStaff;
      });
  }
}
