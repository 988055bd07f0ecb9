import { booleanAttribute, Component, input } from '@angular/core';
import { KIT } from '@shared/kit';

/** The frame of a settings page without a list. Its content scrolls, and what is marked `footer` stays under it. */
@Component({
  selector: 'simple-settings-layout',
  imports: [KIT],
  template: `
    @if (showToolbar()) {
      <back-toolbar backUrl="settings/menu">{{ pageTitle() }}</back-toolbar>
    }
    <div class="page-content narrow"><ng-content /></div>
    <div class="page-actions"><ng-content select="[footer]" /></div>
  `,
  host: { class: 'page' },
})
export class SimpleSettingsLayout {
  readonly pageTitle = input<string>();
  readonly showToolbar = input(true, { transform: booleanAttribute });
}
