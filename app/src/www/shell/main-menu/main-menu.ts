import { Component, computed, inject, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { TranslatePipe } from '@ngx-translate/core';
import { SaleEntry } from './sale-entry';

/** The side navigation: the areas that the store user's role may open. */
@Component({
  selector: 'main-menu',
  imports: [MatIcon, RouterLink, SaleEntry, TranslatePipe],
  templateUrl: './main-menu.html',
  styleUrl: './main-menu.scss',
  host: { role: 'navigation', 'aria-label': 'Main menu' },
})
export class MainMenu {
  readonly linkClick = output();

  readonly #desktop = inject(DesktopBridge);
  protected readonly connection = inject(ConnectionStatusProvider);
  protected readonly state = inject(StateProvider);

  protected readonly saleUrl = `${this.state.appRoot}transact`;
  protected readonly queueUrl = `${this.state.appRoot}servicequeue`;
  protected readonly settingsRoute = `${this.state.appRoot}settings`;
  protected readonly waitingCustomers = toSignal(this.state.serviceQueueUpdate);
  protected readonly links = computed(() => {
    const offlineUrls = [this.saleUrl, `${this.state.appRoot}sync`];
    return this.state.mainMenuLinks.filter(({ Url }) => this.connection.IsOnline || offlineUrls.includes(Url));
  });

  protected restart(): void {
    void this.#desktop.channel?.send({ name: 'installUpdate', payload: '' });
  }
}
