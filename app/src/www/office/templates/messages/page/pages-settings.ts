/*
 * The page templates page: the shared frame gets the page service, and the router outlet inside it
 * shows the editor of the chosen template.
 */
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TemplatesFrame } from '../common/templates-frame';
import { PageTemplateSettingsService } from './page-template-settings-service';

@Component({
  selector: 'pages-settings',
  imports: [RouterOutlet, TemplatesFrame],
  template: '<templates-frame [templates]="templates"><router-outlet /></templates-frame>',
  host: { class: 'page' },
})
export class PagesSettings {
  /**
   * The editor injects this same instance, so list and editor share one selection.
   */
  protected readonly templates = inject(PageTemplateSettingsService);
}
