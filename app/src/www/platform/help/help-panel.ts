/*
 * Renders the help screen that showHelp names in the shared state, and nothing for a value without
 * a case. The screens get doNotNavigate, so going back clears that state and leaves the page
 * beside them where it is. An effect hands the requested path to the general viewer.
 */
import { Component, effect, inject, untracked, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { HelpDialogs } from './help-dialogs';
import { CreateTicketComponent } from './messages/create-ticket';
import { SendFeedbackComponent } from './messages/send-feedback';
import { TrainingVideosComponent } from './videos/training-videos';
import { HelpComponent } from './viewer/help';

/** What the shell shows beside the page. */
@Component({
  selector: 'help-panel',
  imports: [CreateTicketComponent, HelpComponent, SendFeedbackComponent, TrainingVideosComponent],
  template: `
    @switch (state.showHelp) {
      @case ('Help') {
        <app-help doNotNavigate />
      }
      @case ('Videos') {
        <trainingVideos doNotNavigate />
      }
      @case ('CreateTicket') {
        <create-ticket doNotNavigate />
      }
      @case ('SendFeedback') {
        <send-feedback doNotNavigate />
      }
    }
  `,
  host: { class: 'page' },
})
export class HelpPanel {
  protected readonly state = inject(StateProvider);
  private readonly viewer = viewChild(HelpComponent);

  constructor() {
    const { panelRequest } = inject(HelpDialogs);
    effect(() => {
      // Both signals are read up front, so the effect reruns for a newly rendered viewer as well
      // as for a new request.
      const [viewer, { path }] = [this.viewer(), panelRequest()];
      // Untracked, or signals read inside show would become dependencies and start the effect
      // again.
      untracked(() => this.state.showHelp === 'Help' && viewer?.show(path));
    });
  }
}
