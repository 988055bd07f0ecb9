import { Component, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { KIT } from '@shared/kit';
import { HelpDialogs } from '@www/platform/help/help-dialogs';
import { ContextMenu } from '../context-menu/context-menu';
import { NotificationBell } from '../notifications/notification-bell';
import { CounterExit } from '../pin/counter-exit';
import { CounterUpkeep } from '../pin/counter-upkeep';

@Component({
  selector: 'shell-toolbar',
  imports: [ContextMenu, KIT, NotificationBell],
  templateUrl: './shell-toolbar.html',
  styleUrl: './shell-toolbar.scss',
  host: { role: 'banner' },
})
export class ShellToolbar {
  protected readonly exit = inject(CounterExit);
  protected readonly help = inject(HelpDialogs);
  protected readonly state = inject(StateProvider);
  protected readonly utilities = inject(UtilitiesProvider);

  protected readonly canEditUser = computed(() => this.state.allLinks.some(({ Url }) => Url.endsWith('account/users')));
  protected readonly initials = computed(() => {
    // A change of name is published through the store.
    const user = this.state.Store && this.state.currentStoreUser?.User;
    const words = user?.DisplayName?.match(/(?<!\S)\S/gu) ?? [];
    return words.slice(0, 2).join('').toUpperCase();
  });
  protected readonly logos = computed(() => {
    const { Store, logoUrl, squareLogoUrl } = this.state;
    return {
      wide: Store?.HeadingLogoUrl?.length ? Store.HeadingLogoUrl : logoUrl,
      square: Store?.HeadingSquareLogoUrl?.length ? Store.HeadingSquareLogoUrl : squareLogoUrl,
      // On an upright tablet the names need the room, unless a shop would lose its own logo.
      wideFrom: Store?.HeadingLogoUrl?.length && !Store.HeadingSquareLogoUrl?.length ? 720 : 960,
    };
  });

  constructor() {
    // It is there for as long as somebody has the counter, and comes after the PIN pad.
    inject(CounterUpkeep).watch().pipe(takeUntilDestroyed()).subscribe();
  }
}
