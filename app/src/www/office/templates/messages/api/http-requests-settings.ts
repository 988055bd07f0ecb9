/*
 * Puts the routed page inside the shared templates frame. The frame gets the same root service
 * that the editor injects, so both work on one list.
 */
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TemplatesFrame } from '../common/templates-frame';
import { HttpRequestTemplateSettingsService } from './http-request-template-settings-service';

@Component({
  selector: 'httpRequests-settings',
  imports: [RouterOutlet, TemplatesFrame],
  template: '<templates-frame [templates]="templates"><router-outlet /></templates-frame>',
  host: { class: 'page' },
})
export class HttpRequestsSettings {
  protected readonly templates = inject(HttpRequestTemplateSettingsService);
}
