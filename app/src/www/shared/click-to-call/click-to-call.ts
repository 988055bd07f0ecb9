/*
 * Renders a `tel:` link for each phone that has a number, with separators between the entries of
 * the list. The whole template depends on the contact.
 */
import { Component, input } from '@angular/core';
import type { Contact } from '@model/contact/contact';
import { KIT } from '../kit';

/** A contact's phone numbers as call links, after the host's content. */
@Component({
  selector: 'click-to-call',
  imports: [KIT],
  template: `
    @if (contact(); as contact) {
      <span class="row wrap">
        <ng-content />
        @for (phone of contact.PhonesList; track $index) {
          @if (phone.Number) {
            <a [href]="'tel:' + phone.Number" [matTooltip]="'Call ' + phone.Number"
              >{{ phone.Name }}: <span class="unbroken">{{ phone.Number }}</span></a
            >
          }
          @if (!$last) {
            <span class="muted" aria-hidden="true"> | </span>
          }
        }
      </span>
    }
  `,
})
export class ClickToCall {
  /**
   * While this is null or undefined, the projected content stays hidden too, not just the links.
   */
  readonly contact = input<Pick<Contact, 'PhonesList'> | null>();
}
