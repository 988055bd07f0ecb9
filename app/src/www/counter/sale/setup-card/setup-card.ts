/*
 * Decides what a store that cannot sell yet is offered: links to settings, help and the setup
 * wizard, and training videos. The links and the list of videos are built once, when the component
 * is created, from the state at that moment. The two computed values follow the signals they read,
 * so the wizard and the videos can come and go while the card is shown.
 */
import { Component, computed, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HELP_HOME } from '@core/dialogs/help-screens';
import { StateProvider } from '@core/state/state-provider';
import { getBaseUrl } from '@core/utilities/addresses';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { AnchorClickDirective } from '@shared/directives/anchor-click-directive';
import { KIT } from '@shared/kit';
import { VideoSite } from '@www/integrations/videos/video-site';
import { VideoCard } from '@shared/video-card/video-card';

/** Stands in for the grid while the store cannot sell yet, and says what is missing. */
@Component({
  selector: 'setup-card',
  imports: [AnchorClickDirective, KIT, VideoCard],
  templateUrl: './setup-card.html',
  styleUrl: './setup-card.scss',
  host: { class: 'page-content narrow' },
})
export class SetupCard {
  protected readonly state = inject(StateProvider);
  protected readonly utilities = inject(UtilitiesProvider);
  protected readonly dialogs = inject(DialogProvider);
  protected readonly helpHome = getBaseUrl() + HELP_HOME;

  /**
   * Field initialisers run from top to bottom, so `state` has to be injected above the fields that
   * read it.
   */
  protected readonly settings = `${this.state.appRoot}settings/`;
  protected readonly wizardUrl = `${this.state.appRoot}wizard`;
  /**
   * With a register at hand the wizard is not offered, whatever the user may do. Without a store
   * user the result is undefined, which hides it as well.
   */
  protected readonly offersWizard = computed(
    () => !this.state.currentRegister && this.state.currentStoreUser?.checkAccess('wizard', false),
  );

  /** A video that the brand has not named is left out. */
  protected readonly videos = [
    {
      VideoSource: this.state.brand.trainingVideos.importItems,
      Title: 'Import products/services from CSV',
      Description:
        'If you have a list of products or services and wish to import them into your account, this video is for you. Made a mistake? you can always remove the list and retry.',
    },
    {
      VideoSource: this.state.brand.trainingVideos.configureItems,
      Title: 'Configure products/services',
      Description: `This video helps you understand how to modify your products/services or add new ones through ${this.state.appName} item edit interface.`,
    },
    {
      VideoSource: this.state.brand.trainingVideos.setupGuide,
      Title: 'In depth setup guide',
      Description:
        'This video gives you an in-depth knowledge of setting up products/services from scratch or if you want to do more advanced setup of your products/services.',
    },
  ].filter(({ VideoSource }) => VideoSource);
  readonly #canPlay = inject(VideoSite).canPlay;
  /**
   * A missing store counts as one without items. While items are still loading their number proves
   * nothing, so the videos wait rather than appear briefly in a store that has products.
   */
  protected readonly showsVideos = computed(
    () =>
      this.#canPlay && this.videos.length > 0 && !this.state.Store?.Items.length && !this.state.IsLoadingItemsAndImages,
  );
}
