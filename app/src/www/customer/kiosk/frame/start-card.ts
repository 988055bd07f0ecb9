/*
 * Introduces the kiosk to the staff, warns about settings that leave it without a service or
 * without an exit PIN, and passes the press of the start button to its parent. The warnings only
 * inform: the button works with them on the screen.
 */
import { Component, computed, inject, output } from '@angular/core';
import { KIT } from '@shared/kit';
import { KioskService } from '../kiosk-service';

/** What the staff see before they hand the device over. */
@Component({
  selector: 'start-card',
  imports: [KIT],
  template: `
    <back-toolbar backUrl="tools/menu">Self serve Kiosk</back-toolbar>
    <div class="page-content narrow">
      <section class="card">
        <h2>Let customers serve themselves</h2>
        <p>
          The kiosk fills this screen and hides the till. Customers join the service queue, or find, pay and collect an
          order. It is set up in the settings, under "Online access / Customer app".
        </p>
        @for (warning of warnings(); track warning) {
          <p class="banner warning">
            <mat-icon>warning</mat-icon><span class="grow">{{ warning }}</span>
          </p>
        }
        <div><button matButton="filled" (click)="started.emit()">START KIOSK</button></div>
      </section>
    </div>
  `,
  host: { class: 'page' },
})
export class StartCard {
  readonly started = output();

  readonly #kiosk = inject(KioskService);

  /**
   * Each check adds one line or nothing. With check-in enabled, collection off and no PIN, only
   * the PIN warning appears, as one service is enough. The texts have to differ, because the
   * template tracks the lines by them.
   */
  protected readonly warnings = computed(() => {
    const { enableCheckIn, enableCollection, exitPin } = this.#kiosk.settings;
    return [
      ...(enableCheckIn || enableCollection ? [] : ['Neither check-in nor collection is enabled yet.']),
      ...(exitPin ? [] : ['No exit PIN is set, so anyone can leave the kiosk.']),
    ];
  });
}
