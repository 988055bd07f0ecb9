/*
 * The email templates page: it gives the shared frame the email service and places the router
 * outlet inside it, where the editor of the chosen template opens.
 */
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TemplatesFrame } from '../common/templates-frame';
import { EmailTemplateSettingsService } from './email-template-settings-service';

@Component({
  selector: 'emails-settings',
  imports: [RouterOutlet, TemplatesFrame],
  template: '<templates-frame [templates]="templates"><router-outlet /></templates-frame>',
  host: { class: 'page' },
})
export class EmailsSettings {
  /**
   * Shared with the open editor, which is how the frame's Save button reaches it.
   */
  protected readonly templates = inject(EmailTemplateSettingsService);
}
