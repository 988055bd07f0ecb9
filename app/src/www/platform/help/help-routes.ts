/*
 * Maps the help addresses to their screens under one parent with shared providers. No
 * doNotNavigate is given here, so the screens act as pages of their own.
 */
import { Component } from '@angular/core';
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { CreateTicketComponent } from './messages/create-ticket';
import { SendFeedbackComponent } from './messages/send-feedback';
import { TrainingVideosComponent } from './videos/training-videos';
import { HelpComponent } from './viewer/help';

@Component({
  selector: 'help-page',
  imports: [HelpComponent],
  template: '<app-help />',
  host: { class: 'page', role: 'main' },
})
export class HelpPage {}

/**
 * The fixed paths come before the permalink parameter, which matches any single segment: in the
 * reverse order, training-videos would open the viewer.
 */
export const HELP_PAGE_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    children: [
      { path: 'create-support-ticket', component: CreateTicketComponent },
      { path: 'send-feedback/:feedbacktype', component: SendFeedbackComponent },
      { path: 'training-videos', component: TrainingVideosComponent },
      { path: ':permalink', component: HelpPage },
      { path: '', component: HelpPage },
    ],
  },
];
