/*
 * Turns the configured menu table into the link lists that the state holds, leaving out rows by
 * hidden key, by the role's access and, for some menus, by title. `updateMenus` rebuilds all the
 * lists in one go, and has to run again when the user, register or tracking settings change. The
 * service queue link is not taken from the table: it is put into the finished main menu
 * afterwards, by a rebuild or by a new count from the state.
 */
import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { environment } from '@www/environments/environment';
import { delay } from 'rxjs';
import type { MenuDefinition, MenuId } from '../configuration/configuration';
import { ConfigurationProvider } from '../configuration/configuration-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import type { MenuLink } from '../state/state-records';

/**
 * Without `KEY`, the fixed entries below fit the same conversion as the table rows.
 */
type MenuEntry = Omit<MenuDefinition, 'KEY'>;

const SETUP_WIZARD = {
  ICON: 'auto_fix_high',
  LABEL: 'Setup Wizard',
  MENUSUBTITLE: 'Step by step store setup',
  ROUTE: 'wizard',
};
const SERVICE_QUEUE = {
  ICON: 'groups',
  LABEL: 'Service Queue',
  MENUSUBTITLE: 'Awaiting to be served',
  ROUTE: 'servicequeue',
};

/** Long enough for the main menu to be built first. */
const SERVICE_QUEUE_DELAY_MS = 2000;

/**
 * Defaults apply to undefined only, so an empty `MENUTITLE` stays empty. The URL is plain
 * concatenation: a root of `/app/` and the route `settings/notes` give `/app/settings/notes`, so
 * the root must end in a slash.
 */
function toLink({ ICON = '', LABEL, MENUTITLE = LABEL, MENUSUBTITLE = '', ROUTE = '' }: MenuEntry): MenuLink {
  return {
    Icon: ICON,
    IsOpened: false,
    Title: MENUTITLE,
    Label: LABEL,
    SubTitle: MENUSUBTITLE,
    Url: environment.appRoot + ROUTE,
  };
}

/** Builds the menus of the store user at the counter from the `MENUS` table. */
@Injectable({ providedIn: 'root' })
export class Menus {
  readonly #configurationProvider = inject(ConfigurationProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);

  constructor() {
    this.#stateProvider.serviceQueueUpdate
      .pipe(delay(SERVICE_QUEUE_DELAY_MS), takeUntilDestroyed())
      .subscribe((count) => {
        // Checked after the delay, because the user may have signed out in the meantime.
        if (this.#stateProvider.currentStoreUser) this.addServiceQueu(count);
      });
  }

  /**
   * Keeps the order of the table. With nobody signed in the access check gives undefined, so the
   * result is empty.
   */
  getMenu(menuId: MenuId): MenuLink[] {
    this.#logProvider.log('Getting menu...');
    const { currentStoreUser, hiddenMenus } = this.#stateProvider;
    return this.#configurationProvider.menus
      .filter(({ MENUID, KEY }) => MENUID === menuId && !hiddenMenus.includes(KEY))
      .filter(({ ROUTE = '' }) => currentStoreUser?.checkAccess(ROUTE, false))
      .map(toLink);
  }

  updateMenus(): void {
    const state = this.#stateProvider;
    const isNewStore = !state.Store?.Items.length && !state.currentRegister;
    // Only an explicit false withholds the wizard; with no user the comparison is `undefined !==
    // false`, and it is offered.
    const offersWizard = isNewStore && state.currentStoreUser?.checkAccess(SETUP_WIZARD.ROUTE, false) !== false;
    // Must be read before the list is replaced, as `toLink` makes every link unopened. When none
    // is open this is undefined and matches no URL.
    const openUrl = state.mainMenuLinks.find(({ IsOpened }) => IsOpened)?.Url;
    state.mainMenuLinks = [...(offersWizard ? [toLink(SETUP_WIZARD)] : []), ...this.getMenu('Main')];
    // The next navigation marks them anew, but until then the user stays where they are.
    for (const link of state.mainMenuLinks) link.IsOpened = link.Url === openUrl;
    // The names are link titles, and true leaves that link out. `Merge` goes when a production
    // user has exactly one store.
    state.settingLinks = this.#getMenuWithout('Settings', {
      Merge: environment.production && state.userStoreList?.length === 1,
      Processes: !state.enableProgressTracking,
    });
    state.customerAccessLinks = this.#getMenuWithout('CustomerAccess', {
      Appointments: !state.enableProgressTracking,
      'Pickup & Delivery': !state.enableCollectionTracking,
    });
    state.accountSettingsLinks = this.getMenu('AccountSettings');
    state.toolsLinks = this.getMenu('Tools');
    state.reportsLinks = this.getMenu('Reports');
    state.employeeReportsLinks = this.getMenu('EmployeeReports');
    state.customersReportsLinks = this.getMenu('CustomerReports');
    state.allLinks = [
      ...state.mainMenuLinks,
      ...state.settingLinks,
      ...state.customerAccessLinks,
      ...state.accountSettingsLinks,
      ...state.toolsLinks,
      ...state.reportsLinks,
      ...state.customersReportsLinks,
      ...state.employeeReportsLinks,
    ];
    // The list built above has no queue link yet, so the current count is applied at once rather
    // than at the next emission.
    this.addServiceQueu(state.serviceQueueUpdate.value);
  }

  /** The service queue is in the main menu only while somebody is waiting. */
  addServiceQueu(count = 0): void {
    const links = this.#stateProvider.mainMenuLinks;
    const others = links.filter(({ Title }) => Title !== SERVICE_QUEUE.LABEL);
    const isListed = others.length < links.length;
    const isWanted =
      count > 0 && this.#stateProvider.currentStoreUser?.checkAccess(SERVICE_QUEUE.ROUTE, false) !== false;
    // When a count goes from 3 to 5 the link is already there, so the list is left untouched.
    if (isListed === isWanted) return;

    // In Sale, Transaction History, Tools the index is 1, so the link goes in at 2, right after
    // the history. If the history is missing, -1 + 1 puts it first.
    const position = others.findIndex(({ Title }) => Title === 'Transaction History') + 1;
    this.#stateProvider.mainMenuLinks = isWanted ? others.toSpliced(position, 0, toLink(SERVICE_QUEUE)) : others;
  }

  #getMenuWithout(menuId: MenuId, isLeftOutByTitle: Record<string, boolean>): MenuLink[] {
    return this.getMenu(menuId).filter(({ Title }) => !isLeftOutByTitle[Title]);
  }
}
