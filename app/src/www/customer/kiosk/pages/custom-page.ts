/*
 * Shows the page whose `pageId` equals the id in the address, and hands presses on its buttons to
 * KioskService. An id that no page has shows nothing.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { KIT } from '@shared/kit';
import { KioskService } from '../kiosk-service';
import { StoreHtml } from './store-html';

/** One of the store's own pages, which a button's "goto" leads to. */
@Component({
  selector: 'custom-page',
  imports: [KIT, StoreHtml],
  template: `
    @if (page(); as page) {
      <section class="card">
        @if (page.title) {
          <h1>{{ page.title }}</h1>
        }
        <p class="subtitle">{{ page.subtitle }}</p>
        <store-html [html]="page.content" />
        <div class="row wrap">
          @for (button of page.buttons; track button) {
            <button matButton="filled" (click)="kioskService.processAction(button)">
              {{ button.name }}
            </button>
          }
        </div>
        <p class="muted">{{ page.footer }}</p>
      </section>
    }
  `,
  styleUrl: './notice.scss',
})
export class CustomPage {
  protected readonly kioskService = inject(KioskService);
  /**
   * The router keeps this component when only the id changes, as from one custom page to another,
   * so the id has to be followed and not read once. `paramMap` has a value on subscription, which
   * `requireSync` demands.
   */
  readonly #address = toSignal(inject(ActivatedRoute).paramMap, { requireSync: true });

  protected readonly page = computed(() =>
    this.kioskService.settings.pages.find(({ pageId }) => pageId === this.#address().get('id')),
  );
}
