/*
 * Lists the tool links that the shared state holds, and hands the link menu a message for a role
 * that has none.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { LinkMenu } from '@shared/link-menu/link-menu';

@Component({
  selector: 'tools-menu',
  imports: [KIT, LinkMenu],
  template: `
    <link-menu heading="Tools" [links]="state.toolsLinks">
      <empty-state icon="handyman" heading="No tools" message="Your role has no tools to open." />
    </link-menu>
  `,
  host: { class: 'page' },
})
export class ToolsMenu {
  protected readonly state = inject(StateProvider);
}
