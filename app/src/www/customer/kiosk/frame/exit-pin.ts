/*
 * Asks for the exit PIN with the on-screen keyboard and emits what was entered; checking it and
 * closing the pad are left to whoever listens.
 */
import { Component, inject, output } from '@angular/core';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { VirtualInput } from '../entry/virtual-input';

@Component({
  selector: 'exit-pin',
  imports: [KIT, VirtualInput],
  template: `
    <virtual-input [entryField]="pin" />
    <div class="row">
      <button matButton (click)="pinEntered.emit(null)">Cancel</button>
      <button matButton="filled" (click)="confirm()">OK</button>
    </div>
  `,
  styles: `
    :host {
      flex: none;
      margin: 10dvh auto auto;
    }
    .row {
      justify-content: end;
    }
  `,
  host: { class: 'card', role: 'group', 'aria-label': 'Exit PIN' },
})
export class ExitPin {
  /** Null for Cancel. */
  readonly pinEntered = output<number | null>();

  protected readonly pin = inject(ModelFactory).createEntryField('number', 'Pin', '', '');

  constructor() {
    this.pin.focused = true;
  }

  protected confirm(): void {
    // The text goes out as a number, so leading zeros are dropped: '0042' becomes 42. An empty
    // text becomes 0, which stays distinct from Cancel.
    this.pinEntered.emit(Number(this.pin.text));
  }
}
