/*
 * Edits the sender's details that the support forms have in common. The inputs write straight into
 * the parent's object, so the parent can send what was typed without listening for an event.
 */
import { Component, input } from '@angular/core';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import type { Sender } from './support-form';

/**
 * ngModel looks for its form no further than this component's host, so the view provider is what
 * links the fields to the form around it.
 */
@Component({
  selector: 'sender-fields',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  template: `
    <p>Please fill the following form and click "Send" button.</p>
    <mat-form-field>
      <mat-label>Company name</mat-label>
      <input matInput name="company" required maxlength="200" [(ngModel)]="sender().Company" />
    </mat-form-field>
    <mat-form-field>
      <mat-label>Contact name</mat-label>
      <input matInput name="contact" required maxlength="200" [(ngModel)]="sender().Contact" />
    </mat-form-field>
    <mat-form-field>
      <mat-label>Reply email</mat-label>
      <input matInput name="email" type="email" required maxlength="200" [(ngModel)]="sender().ReplyEmail" />
    </mat-form-field>
    <mat-form-field>
      <mat-label>Phone</mat-label>
      <input matInput name="phone" type="tel" maxlength="200" [(ngModel)]="sender().Phone" />
    </mat-form-field>
  `,
  styles: ':host { display: contents; } p { grid-column: 1 / -1; }',
})
export class SenderFields {
  /**
   * The object is changed in place: pass the very one that will be sent, not a copy.
   */
  readonly sender = input.required<Sender>();
}
