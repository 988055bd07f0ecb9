import { Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatInputModule } from '@angular/material/input';
import { MatTooltip } from '@angular/material/tooltip';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { EmptyState } from '@shared/empty-state/empty-state';
import { SenderFields } from './sender-fields';
import { type Sender, SupportForm } from './support-form';

interface SupportTicket extends Sender {
  Subject?: string;
  Description?: string;
}

@Component({
  selector: 'create-ticket',
  imports: [BackToolbar, EmptyState, FormsModule, MatButton, MatInputModule, MatTooltip, SenderFields],
  templateUrl: './create-ticket.html',
})
export class CreateTicketComponent extends SupportForm {
  protected readonly supportTicket: SupportTicket = this.presetSender();
  protected readonly supportTicketSent = this.isSent.asReadonly();

  protected createSupportTicket(): Promise<void> {
    return this.send('SupportTickets', this.supportTicket);
  }
}
