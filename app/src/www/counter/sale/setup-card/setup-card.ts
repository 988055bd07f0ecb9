import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';

/** Stands in for the grid while the store cannot sell yet, and says what is missing. */
@Component({
  selector: 'setup-card',
  imports: [MatButton, MatIcon],
  templateUrl: './setup-card.html',
  styleUrl: './setup-card.scss',
  host: { class: 'page-content narrow' },
})
export class SetupCard {
  protected readonly state = inject(StateProvider);
  protected readonly utilities = inject(UtilitiesProvider);
  readonly #sanitizer = inject(DomSanitizer);

  /** A video that the brand has not named is left out. */
  protected readonly videos = [
    {
      id: this.state.brand.trainingVideos.importItems,
      title: 'Import products/services from CSV',
      subtitle:
        'If you have a list of products or services and wish to import them into your account, this video is for you. Made a mistake? you can always remove the list and retry.',
    },
    {
      id: this.state.brand.trainingVideos.configureItems,
      title: 'Configure products/services',
      subtitle: `This video helps you understand how to modify your products/services or add new ones through ${this.state.appName} item edit interface.`,
    },
    {
      id: this.state.brand.trainingVideos.setupGuide,
      title: 'In depth setup guide',
      subtitle:
        'This video gives you an in-depth knowledge of setting up products/services from scratch or if you want to do more advanced setup of your products/services.',
    },
  ]
    .filter(({ id }) => id)
    .map((video) => ({ ...video, ...this.#addressesOf(encodeURIComponent(video.id)) }));

  #addressesOf(id: string) {
    return {
      player: this.#sanitizer.bypassSecurityTrustResourceUrl(`https://www.youtube.com/embed/${id}`),
      page: `https://www.youtube.com/watch?v=${id}`,
    };
  }
}
