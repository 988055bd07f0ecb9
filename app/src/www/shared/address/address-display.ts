/*
 * Shows an address as text through the address pipe, in a span that reports clicks and the Enter
 * key to the parent. Being clickable changes the styling, the button role and the tab stop; the
 * handlers themselves are bound in either case.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import type { AddressFields } from '@model/contact/address';
import { AddressPipe } from './address-pipe';

/** An address as one line, after the host's content. `clickable` makes it look and act as a link. */
@Component({
  selector: 'address',
  imports: [AddressPipe],
  template: `
    <ng-content />
    <span
      [class]="className()"
      [class.clickable]="clickable()"
      [class.link]="clickable()"
      [attr.role]="clickable() ? 'button' : null"
      [attr.tabindex]="clickable() ? 0 : null"
      (click)="onClick.emit()"
      (keydown.enter)="onClick.emit()"
      >{{ address() | address }}</span
    >
  `,
  styles: `
    :host {
      display: inline;
      font-style: normal;
    }
    .link {
      color: var(--mat-sys-primary);
      text-decoration: underline;
      cursor: pointer;
    }
  `,
})
export class AddressDisplay {
  readonly address = input<AddressFields | null>();
  readonly className = input('');
  /**
   * The transform lets a bare `clickable` attribute in a template count as true.
   */
  readonly clickable = input(false, { transform: booleanAttribute });
  readonly onClick = output();
}
