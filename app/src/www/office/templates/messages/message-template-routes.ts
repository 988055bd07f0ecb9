/*
 * Maps each kind of message template to its list page, with the editor as a child route that opens
 * in that page's outlet. Pages and editors are imported only when their route is first visited.
 */
import type { Routes } from '@angular/router';

/**
 * The paths and the `edit/:id` children must agree with `kind.route` and `linkTo` in the template
 * lists. An email template with the id 7 is reached at `emailtemplates/edit/7`.
 */
export const MESSAGE_TEMPLATE_ROUTES: Routes = [
  {
    path: 'emailtemplates',
    loadComponent: async () => (await import('./email/emails-settings')).EmailsSettings,
    children: [{ path: 'edit/:id', loadComponent: async () => (await import('./email/email-details')).EmailDetails }],
  },
  {
    path: 'textmessagetemplates',
    loadComponent: async () => (await import('./text/text-messages-settings')).TextMessagesSettings,
    children: [
      { path: 'edit/:id', loadComponent: async () => (await import('./text/text-message-details')).TextMessageDetails },
    ],
  },
  {
    path: 'pagetemplates',
    loadComponent: async () => (await import('./page/pages-settings')).PagesSettings,
    children: [{ path: 'edit/:id', loadComponent: async () => (await import('./page/page-details')).PageDetails }],
  },
  {
    path: 'apitemplates',
    loadComponent: async () => (await import('./api/http-requests-settings')).HttpRequestsSettings,
    children: [
      { path: 'edit/:id', loadComponent: async () => (await import('./api/http-request-details')).HttpRequestDetails },
    ],
  },
];
