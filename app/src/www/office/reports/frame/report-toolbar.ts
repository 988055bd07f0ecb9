import { Component, input, type TemplateRef } from '@angular/core';
import { KIT } from '@shared/kit';
import { injectIsPhone } from './view-width';

/** A report's title bar. Its content is the title. */
@Component({
  selector: 'report-toolbar',
  imports: [KIT],
  template: `
    <back-toolbar backUrl="reports/menu">
      <ng-content />
      @if (isPhone() && views()) {
        <div endItems class="row"><ng-container [ngTemplateOutlet]="views() ?? null" /></div>
      }
    </back-toolbar>
  `,
  styles: ':host { display: contents }',
})
export class ReportToolbar {
  /** The export button and the view switch: here on a phone, otherwise in `report-controls`. */
  readonly views = input<TemplateRef<unknown>>();

  protected readonly isPhone = injectIsPhone();
}
