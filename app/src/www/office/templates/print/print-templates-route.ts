/*
 * Loads the print template page and its two editors only when they are visited. The editors are
 * children, so they appear inside that page, which tells them apart by the /template ending.
 */
import type { Route } from '@angular/router';

export const PRINT_TEMPLATES_ROUTE: Route = {
  path: 'printtemplates',
  loadComponent: async () => (await import('./print-templates-settings')).PrintTemplatesComponent,
  children: [
    {
      path: 'edit/:id',
      loadComponent: async () => (await import('./print-template-general')).PrintTemplateGeneralComponent,
    },
    { path: 'edit/:id/template', loadComponent: async () => (await import('./edit-print-template')).EditPrintTemplate },
  ],
};
