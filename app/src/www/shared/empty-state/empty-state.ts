import { LiveAnnouncer } from '@angular/cdk/a11y';
import { afterEveryRender, Component, ElementRef, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** Stands where there is nothing to show, and tells a screen reader so. Its content is the way on, usually one button. */
@Component({
  selector: 'empty-state',
  imports: [MatIcon],
  template: `
    <span class="picture"
      ><mat-icon>{{ icon() }}</mat-icon></span
    >
    <p class="heading" role="heading" aria-level="2">{{ heading() }}</p>
    @if (message()) {
      <p class="muted">{{ message() }}</p>
    }
    <div class="row wrap"><ng-content /></div>
  `,
  styleUrl: './empty-state.scss',
})
export class EmptyState {
  readonly icon = input('inbox');
  readonly heading = input.required<string>();
  readonly message = input('');

  constructor() {
    const announcer = inject(LiveAnnouncer);
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let told = '';
    afterEveryRender({
      read: () => {
        // Many exist before they are needed: until then they are hidden, or not on the page while its rows load.
        const text = element.checkVisibility() ? `${this.heading()} ${this.message()}` : '';
        if (text && text !== told) void announcer.announce(text);
        told = text;
      },
    });
  }
}
