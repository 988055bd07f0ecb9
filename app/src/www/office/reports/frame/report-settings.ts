import { Component } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { PopOver } from '@shared/pop-over/pop-over';

/** A button that shows its content in a floating card. */
@Component({
  selector: 'report-settings',
  imports: [MatIcon, MatIconButton, PopOver],
  template: `
    <span #trigger>
      <button matIconButton type="button" aria-label="Report settings"><mat-icon>settings</mat-icon></button>
    </span>
    <pop-over title="Report settings" triggerByClick [popupTrigger]="trigger">
      <div class="stack"><ng-content /></div>
    </pop-over>
  `,
  styles: 'span { display: block }',
})
export class ReportSettings {}
