/*
 * Shows the report links held by the shared state as a menu, and hands that menu a message for a
 * role that has no reports to open.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { EmptyState } from '@shared/empty-state/empty-state';
import { LinkMenu } from '@shared/link-menu/link-menu';

@Component({
  selector: 'reports-menu',
  imports: [EmptyState, LinkMenu],
  template: `
    <link-menu heading="Reports" [links]="state.reportsLinks">
      <empty-state icon="bar_chart" heading="No reports" message="Your role has no reports to open." />
    </link-menu>
  `,
  host: { class: 'page' },
})
export class ReportsMenu {
  protected readonly state = inject(StateProvider);
}
