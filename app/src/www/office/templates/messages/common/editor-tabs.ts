import { Component, input, output } from '@angular/core';
import { KIT } from '@shared/kit';

/** A tab bar over content that the host shows and hides itself, so that the fields of every tab stay in its form. */
@Component({
  selector: 'editor-tabs',
  imports: [KIT],
  template: `
    <nav mat-tab-nav-bar [tabPanel]="panel">
      @for (label of labels(); track label) {
        <button mat-tab-link [active]="label === active()" [disabled]="disabled()" (click)="activeChange.emit(label)">
          {{ label }}
        </button>
      }
    </nav>
    <mat-tab-nav-panel #panel><ng-content /></mat-tab-nav-panel>
  `,
  host: { class: 'stack' },
})
export class EditorTabs {
  readonly labels = input.required<readonly string[]>();
  readonly active = input.required<string>();
  readonly disabled = input(false);
  readonly activeChange = output<string>();
}
