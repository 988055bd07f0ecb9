import { Component } from '@angular/core';
import { KIT } from '@shared/kit';
import { PopOver } from '@shared/pop-over/pop-over';

/** A button that shows its content in a floating card. */
@Component({
  selector: 'report-settings',
  imports: [KIT, PopOver],
  template: `
    <span #trigger>
      <button matIconButton aria-label="Report settings"><mat-icon>settings</mat-icon></button>
    </span>
    <pop-over title="Report settings" triggerByClick [popupTrigger]="trigger">
      <div class="stack"><ng-content /></div>
    </pop-over>
  `,
  styles: 'span { display: block }',
})
export class ReportSettings {}
