/*
 * Shows one business as a card and opens its screenshots in a full-screen viewer. It only displays
 * what it is given; choosing the business is left to the content placed inside it.
 */
import { Component, inject, input } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import { ImageViewer } from '@shared/image-viewer/image-viewer';
import { KIT } from '@shared/kit';

/**
 * Every field is optional, so a card can also be made for something that is no complete
 * ResellerDemoBusiness.
 */
type Business = Partial<
  Pick<ResellerDemoBusiness, 'Title' | 'Subtitle' | 'Description' | 'Avatar' | 'ScreenShotImages'>
>;

/** A set-up to start from. Its content stands under the text, and content marked `action` beside "Preview". */
@Component({
  selector: 'business-card',
  imports: [KIT],
  templateUrl: './business-card.html',
  styles: `
    .avatar {
      inline-size: 56px;
      block-size: 56px;
    }
    header {
      gap: var(--space-4);
    }
    footer {
      justify-content: flex-end;
      margin-block-start: auto;
    }
  `,
  host: { class: 'card', role: 'group', '[attr.aria-label]': 'business().Title' },
})
export class BusinessCard {
  readonly business = input.required<Business>();
  /** Stands in for a picture. */
  readonly icon = input('storefront');
  readonly #dialogs = inject(DialogProvider);

  protected fullscreen({ ScreenShotImages, Title }: Business): void {
    const viewer = this.#dialogs.openFullScreen(ImageViewer).componentRef;
    // The viewer is created in code and has no template to bind its inputs, so they are set here.
    viewer?.setInput('imageList', ScreenShotImages);
    viewer?.setInput('title', Title);
  }
}
