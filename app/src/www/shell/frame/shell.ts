/*
 * Puts the menus, toolbar and help around the current page and starts the watchers that run beside
 * it. The constructor starts the session and background work first, then subscribes to the
 * inactivity lock and to menu focus requests, both of which end with the component. Layout choices
 * are signals computed from the view size in the shared state. All focus moves go to one content
 * element, which is also published to that state after rendering.
 */
import { afterNextRender, Component, computed, DestroyRef, type ElementRef, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatSidenavModule } from '@angular/material/sidenav';
import { RouterOutlet } from '@angular/router';
import { detectDevice } from '@core/device/device-detector';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { BackSteps } from '@core/routing/back-steps';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { foreignZoneName } from '@core/utilities/store-clock';
import { KIT } from '@shared/kit';
import { HelpPanel } from '@www/platform/help/help-panel';
import { filter } from 'rxjs';
import { ChatStrip } from '../chat/chat-strip';
import { InactivityLock } from '../lock/inactivity-lock';
import { MainMenu } from '../main-menu/main-menu';
import { startBackgroundWork } from './background-work';
import { ShellSession } from './shell-session';
import { ShellToolbar } from './shell-toolbar';

/** The frame of every signed-in page. The session's background work lives as long as it does. */
@Component({
  selector: 'shell',
  imports: [ChatStrip, HelpPanel, KIT, MainMenu, MatSidenavModule, RouterOutlet, ShellToolbar],
  providers: [ShellSession],
  templateUrl: './shell.html',
  styleUrl: './shell.scss',
  host: { class: 'page', '[inert]': 'state.isSavingSale && !!state.currentStoreUser' },
})
export class ShellComponent {
  protected readonly connection = inject(ConnectionStatusProvider);
  protected readonly session = inject(ShellSession);
  protected readonly state = inject(StateProvider);

  /**
   * Until the size is known it counts as XS. At exactly MD this is false while hasRoomForHelp is
   * already true, because only the other comparison includes MD.
   */
  protected readonly isSideMenu = computed(() => (this.state.currentViewSize ?? ViewSize.XS) > ViewSize.MD);
  protected readonly hasRoomForHelp = computed(() => (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD);
  /** Escape, or a tap beside the panel, would throw the message away. */
  protected readonly isWritingToSupport = computed(() =>
    ['CreateTicket', 'SendFeedback'].includes(this.state.showHelp),
  );
  /** Of a store whose clock shows another time than the device's. */
  protected readonly storeZone = computed(() => this.state.Store && foreignZoneName());
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  constructor() {
    const log = inject(LogProvider);
    log.log('Shell component contructor running...');
    log.log('Device info:');
    log.log(detectDevice());

    this.session.start();
    startBackgroundWork();
    inject(BackSteps).watch(inject(DestroyRef));
    inject(InactivityLock).watch().pipe(takeUntilDestroyed()).subscribe();
    // Only addresses containing 'transact/' take the focus out of the menus; other emissions are
    // dropped.
    this.state.menuFocusTrap
      .pipe(
        filter((address) => address.includes('transact/')),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.#takeFocusFromMenus());
    // The element exists only once the view has been rendered, and reading a required viewChild
    // earlier would throw.
    afterNextRender(() => (this.state.mainContent = this.content().nativeElement));
  }

  protected menuLinkClick(): void {
    // A side menu stays as it is after a link is followed; on smaller sizes it is closed.
    if (!this.isSideMenu()) this.state.showLeftSideNav = false;
    this.#takeFocusFromMenus();
  }

  protected skipMenus(): void {
    this.content().nativeElement.focus();
  }

  /** The Enter that ends a scan must not press the menu entry that was used last. */
  #takeFocusFromMenus(): void {
    const content = this.content().nativeElement;
    const focused = content.ownerDocument.activeElement;
    // Focus that is already in the content or in a dialog is left alone, so nobody loses the field
    // they are typing in. With nothing focused both tests fail to match, and the content takes the
    // focus, without scrolling. It must remain focusable in the template, or focus() does nothing.
    if (!content.contains(focused) && !focused?.closest('[role="dialog"]')) content.focus({ preventScroll: true });
  }
}
