import { Component, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { KIT } from '@shared/kit';
import { settings } from '@www/environments/settings';
import { FeedbackMenu } from '../feedback-menu';

@Component({
  selector: 'help-menu',
  imports: [FeedbackMenu, KIT],
  templateUrl: './help-menu.html',
  host: { class: 'stack' },
})
export class HelpMenu {
  /** In place there is no route to the videos and the ticket form. */
  readonly isInPlace = input.required<boolean>();
  readonly pageChosen = output<string>();
  readonly feedbackChosen = output<string>();

  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly help = [
    { permalink: 'training-videos', icon: 'video_library', label: 'Training videos', isScreen: true },
    { permalink: 'menu', icon: 'toc', label: 'Table of contents | Menu' },
    { permalink: 'faq', icon: 'help', label: 'FAQs' },
    { permalink: 'tips-tricks', icon: 'lightbulb', label: 'Tips and tricks' },
    { permalink: 'troubleshooting', icon: 'build', label: 'Troubleshooting' },
    { permalink: 'create-support-ticket', icon: 'support', label: 'Create a support ticket', isScreen: true },
  ];
  protected readonly about = [
    { permalink: 'terms-conditions', icon: 'gavel', label: 'Terms & Conditions' },
    { permalink: 'privacy-policy', icon: 'policy', label: 'Privacy Policy' },
  ];

  protected downloadTeamViewer(): void {
    this.#utilities.openUrl(settings.remoteSupportLink + this.#state.appName);
  }
}
