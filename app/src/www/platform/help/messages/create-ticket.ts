/*
 * Keeps a support ticket in one object, prefilled with the sender's details, and posts it to
 * SupportTickets through the inherited send. The sent state is exposed read-only, since only the
 * base class may change it.
 */
import { Component } from '@angular/core';
import { KIT } from '@shared/kit';
import { SenderFields } from './sender-fields';
import { type Sender, SupportForm } from './support-form';

interface SupportTicket extends Sender {
  Subject?: string;
  Description?: string;
}

@Component({
  selector: 'create-ticket',
  imports: [KIT, SenderFields],
  templateUrl: './create-ticket.html',
})
export class CreateTicketComponent extends SupportForm {
  protected readonly supportTicket: SupportTicket = this.presetSender();
  protected readonly supportTicketSent = this.isSent.asReadonly();

  protected createSupportTicket(): Promise<void> {
    return this.send('SupportTickets', this.supportTicket);
  }
}
