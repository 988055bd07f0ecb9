/*
 * Supplies the side menu with its addresses, the number of waiting customers and a restart for a
 * desktop update. The addresses are built once from the shared state when the menu is created, and
 * a link click is passed on to the parent.
 */
import { Component, inject, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { StateProvider } from '@core/state/state-provider';
import { TranslatePipe } from '@ngx-translate/core';
import { NeedsConnection } from '@shared/directives/needs-connection';
import { KIT } from '@shared/kit';
import { SaleEntry } from './sale-entry';

/** The side navigation: the areas that the store user's role may open. */
@Component({
  selector: 'main-menu',
  imports: [KIT, NeedsConnection, SaleEntry, TranslatePipe],
  templateUrl: './main-menu.html',
  styleUrl: './main-menu.scss',
  host: { role: 'navigation', 'aria-label': 'Main menu' },
})
export class MainMenu {
  readonly linkClick = output();

  readonly #desktop = inject(DesktopBridge);
  protected readonly state = inject(StateProvider);

  /**
   * Field initialisers run in order, so these must stay below state. The root is joined without a
   * separator and has to end in a slash.
   */
  protected readonly saleUrl = `${this.state.appRoot}transact`;
  protected readonly syncUrl = `${this.state.appRoot}sync`;
  protected readonly queueUrl = `${this.state.appRoot}servicequeue`;
  protected readonly settingsRoute = `${this.state.appRoot}settings`;
  /**
   * Undefined until the queue has emitted a number.
   */
  protected readonly waitingCustomers = toSignal(this.state.serviceQueueUpdate);

  protected restart(): void {
    // Without a desktop channel this does nothing.
    void this.#desktop.channel?.send({ name: 'installUpdate', payload: '' });
  }
}
