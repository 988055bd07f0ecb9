/*
 * Lays out a form around the boxes its parent projects into it, and holds no entries itself.
 * Header, button text, busy flag and messages come in as inputs, and a press of the button goes
 * out as submitted. While isBusy is set the button is disabled, so the same request can't be sent
 * twice.
 */
import { afterRenderEffect, Component, type ElementRef, input, output, viewChild } from '@angular/core';
import { KIT } from '@shared/kit';
import { StoreHtml } from '../pages/store-html';

/** A screen that asks for something: the store's header, the boxes, one button, and what is wrong. */
@Component({
  selector: 'kiosk-form',
  imports: [KIT, StoreHtml],
  template: `
    <store-html [html]="header()" />
    <div class="boxes"><ng-content /></div>
    <ng-content select="[consent]" />
    <button matButton="filled" [disabled]="isBusy()" (click)="submitted.emit()">{{ action() }}</button>
    @if (isBusy()) {
      <mat-spinner aria-label="Please wait" diameter="64" />
    }
    <div #lines class="text-error" role="alert">
      @for (message of messages(); track $index) {
        <p>{{ bullet() }}{{ message }}</p>
      }
    </div>
  `,
  styleUrl: './kiosk-form.scss',
})
export class KioskForm {
  readonly header = input.required<string>();
  readonly action = input.required<string>();
  readonly messages = input.required<readonly string[]>();
  readonly bullet = input('');
  readonly isBusy = input(false);
  readonly submitted = output();

  private readonly lines = viewChild.required<ElementRef<HTMLElement>>('lines');

  constructor() {
    // Waits for the render, because the new lines must be in the page before they can be scrolled
    // to. An empty list stops at length 0 and leaves the scroll position alone.
    afterRenderEffect({
      read: () => this.messages().length && this.lines().nativeElement.scrollIntoView({ block: 'nearest' }),
    });
  }
}
