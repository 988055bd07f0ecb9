/*
 * The text message templates page: the shared frame gets the text message service, and the router
 * outlet inside it shows the editor of the chosen template.
 */
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TemplatesFrame } from '../common/templates-frame';
import { TextMessageTemplateSettingsService } from './text-message-template-settings-service';

@Component({
  selector: 'textMessages-settings',
  imports: [RouterOutlet, TemplatesFrame],
  template: '<templates-frame [templates]="templates"><router-outlet /></templates-frame>',
  host: { class: 'page' },
})
export class TextMessagesSettings {
  /**
   * The editor injects this same instance, so saving and selecting reach both.
   */
  protected readonly templates = inject(TextMessageTemplateSettingsService);
}
