/*
 * Holds what the toolbar's menu shows and does: help pages, cash drawer, theme, remote support and
 * the list of stores to switch to. Most of it is computed from StateProvider, while longer tasks
 * go to injected services such as CounterSwitch and CounterExit, which the template reaches
 * through protected fields. The store list runs from the state through the search signal to the
 * filtered list. A help page is not opened here but emitted to the parent.
 */
import { Component, computed, inject, Injector, output, signal } from '@angular/core';
import { OverlayModule } from '@angular/cdk/overlay';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HELP_HOME, SUPPORT_TICKET, TRAINING_VIDEOS } from '@core/dialogs/help-screens';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { NeedsConnection } from '@shared/directives/needs-connection';
import { KIT } from '@shared/kit';
import { PopOver } from '@shared/pop-over/pop-over';
import { settings } from '@www/environments/settings';
import { FeedbackMenu } from '@www/platform/help/feedback-menu';
import { HelpDialogs } from '@www/platform/help/help-dialogs';
import { ChatSwitch } from '../chat/chat-switch';
import { CounterExit } from '../pin/counter-exit';
import { CalendarMenu } from './calendar-menu';
import { CounterSwitch } from './counter-switch';
import { FullScreen } from './full-screen';
import { ThemeChoice } from './theme-choice';

/**
 * The limit itself still goes without a search: five stores show none, six show one.
 */
const MOST_STORES_WITHOUT_SEARCH = 5;

/** The counter's tools at the end of the toolbar. On a phone they all stand in the store's menu. */
@Component({
  selector: 'context-menu',
  imports: [CalendarMenu, FeedbackMenu, KIT, NeedsConnection, OverlayModule, PopOver, ThemeChoice],
  templateUrl: './context-menu.html',
  styleUrl: './context-menu.scss',
})
export class ContextMenu {
  readonly navigateToHelpPage = output<string>();

  readonly #dialogs = inject(DialogProvider);
  readonly #injector = inject(Injector);
  readonly #utilities = inject(UtilitiesProvider);
  protected readonly chat = inject(ChatSwitch);
  protected readonly connection = inject(ConnectionStatusProvider);
  protected readonly exit = inject(CounterExit);
  protected readonly fullScreen = inject(FullScreen);
  protected readonly help = inject(HelpDialogs);
  protected readonly state = inject(StateProvider);
  protected readonly switches = inject(CounterSwitch);

  /**
   * A size that is not known yet is not a phone here, whereas isRoomy below counts it as XS. Until
   * the size is set, both are therefore false.
   */
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly isRoomy = computed(() => (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD);
  protected readonly role = computed(() => this.state.currentStoreUser?.Role);
  /**
   * A missing user or user type counts as 0, and so not as an admin.
   */
  protected readonly isAdmin = computed(() => (this.state.currentStoreUser?.User?.UserType ?? 0) > 0);
  /**
   * Needs both a current register, whose settings openCashDrawer reads, and a role that shows the
   * button.
   */
  protected readonly hasDrawer = computed(() => !!this.state.currentRegister && !!this.role()?.showOpenDrawerButton);
  protected readonly stores = computed(() => this.state.userStoreList ?? []);
  protected readonly hasStoreSearch = computed(() => this.stores().length > MOST_STORES_WITHOUT_SEARCH);

  protected readonly helpPages = [
    { path: HELP_HOME, icon: 'home', label: 'Welcome' },
    { path: TRAINING_VIDEOS, icon: 'video_library', label: 'Training videos' },
    { path: `${HELP_HOME}/faq`, icon: 'help', label: 'FAQ' },
  ];
  protected readonly supportTicket = SUPPORT_TICKET;

  protected readonly storeSearch = signal('');
  /**
   * An empty search is contained in every name and so keeps the whole list. For example, " NORTH "
   * becomes "north" and keeps "Northside" and "North Pier", but not "Airport".
   */
  protected readonly filteredUserStores = computed(() => {
    const wanted = this.storeSearch().trim().toLowerCase();
    return this.stores().filter(({ Name }) => Name.toLowerCase().includes(wanted));
  });

  protected async openCashDrawer(): Promise<void> {
    // Read before the import is awaited, so a register switch during the loading does not change
    // which drawer opens.
    const register = this.state.currentRegister;
    if (!register) return;
    // The print code is loaded when a drawer is first opened, not with the toolbar. Its class is
    // therefore unknown when the fields are set up, and inject() no longer works after the await,
    // so the kept injector supplies the instance.
    const { PrintServiceProvider } = await import('@www/print/print-service-provider');
    this.#injector
      .get(PrintServiceProvider)
      .openDrawer(register.CashDrawerConnectedToPrinter, register.CashDrawerConnectedToPrinterInterface);
  }

  protected showHelp(path: string): void {
    this.navigateToHelpPage.emit(path);
  }

  protected downloadRemoteSupport(): void {
    this.#utilities.openUrl(settings.remoteSupportLink + this.state.appName);
  }

  protected changeTheme(): void {
    this.#dialogs.openNarrowVarHeight(ThemeChoice);
  }

  /** Typing must not move the menu's highlight. */
  protected storeSearchKeydown(event: KeyboardEvent): void {
    // Escape alone still bubbles, so the menu around the field can react to it. Other keys stay in
    // the field, where a menu would otherwise take letters and arrows for its own navigation.
    if (event.key !== 'Escape') event.stopPropagation();
  }
}
