/*
 * Links an address to Google Maps, as an icon button or as an anchor. Both forms share one
 * computed link and tooltip, which follow the address input, and both leave the opening to
 * LinkOpener. The projected content is captured once in a template so that either branch can place
 * it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { LinkOpener } from '@core/device/link-opener';
import { Address, type AddressFields } from '@model/contact/address';
import { KIT } from '../kit';

const MAPS = 'https://www.google.com/maps';

/** Opens an address on the map: its position when known, otherwise directions. Its content is the icon or the text. */
@Component({
  selector: 'navigation-link',
  imports: [KIT],
  template: `
    <ng-template #content><ng-content /></ng-template>
    @if (type() === 'icon') {
      <button matIconButton [tip]="tooltip()" (click)="links.openUrl(link())">
        <mat-icon><ng-container [ngTemplateOutlet]="content" /></mat-icon>
      </button>
    } @else if (type() === 'link') {
      <a target="_blank" rel="noopener" [href]="link()" [matTooltip]="tooltip()" (click)="links.handleClick($event)"
        ><ng-container [ngTemplateOutlet]="content"
      /></a>
    }
  `,
})
export class NavigationLink {
  readonly address = input<AddressFields | null>();
  readonly type = input.required<'icon' | 'link'>();

  protected readonly links = inject(LinkOpener);
  readonly #text = computed(() => Address.getAddressText(this.address()).trim());
  protected readonly tooltip = computed(() => `Navigate to ${this.#text()}`);
  protected readonly link = computed(() => {
    const { Latitude, Longitude } = this.address() ?? {};
    // A latitude of -33.5 with longitude 151 gives `?q=-33.5,151`. A missing latitude, or one of
    // 0, falls back to directions to the encoded address text.
    return Latitude
      ? `${MAPS}?q=${Latitude},${Longitude}`
      : `${MAPS}/dir/?api=1&destination=${encodeURIComponent(this.#text())}`;
  });
}
