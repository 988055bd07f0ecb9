import { Component, input } from '@angular/core';
import { KIT } from '@shared/kit';

/** One table of the report under its title. Its content is the table. */
@Component({
  selector: 'report-card',
  imports: [KIT],
  template: `
    <header>
      <div class="row">
        <h2 class="card-title">{{ heading() }}</h2>
        @if (isGrowing()) {
          <mat-spinner diameter="24" aria-label="More figures are coming" />
        }
      </div>
      @for (line of subtitles(); track $index) {
        <p class="muted">{{ line }}</p>
      }
    </header>
    <ng-content />
  `,
  styles: `
    h2 {
      overflow-wrap: anywhere;
    }
    :host ::ng-deep report-table {
      max-block-size: 300px;
    }
  `,
  host: { class: 'stack tight' },
})
export class ReportCard {
  readonly heading = input.required<string>();
  readonly subtitles = input<string[]>([]);
  /** A summary that still lacks some of the stores. */
  readonly isGrowing = input(false);
}
