import { Component, input } from '@angular/core';

/** One table of the report under its title. Its content is the table. */
@Component({
  selector: 'report-card',
  template: `
    <header>
      <h2 class="card-title">{{ heading() }}</h2>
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
}
