/*
 * Tells the shared `TemplateList` what is particular to HTTP request templates: their names, route
 * and icon, how one is created and where the store keeps them.
 */
import { Injectable } from '@angular/core';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import { type TemplateKind, TemplateList } from '../common/template-list';

@Injectable({ providedIn: 'root' })
export class HttpRequestTemplateSettingsService extends TemplateList<HttpRequestTemplate> {
  readonly kind: TemplateKind<HttpRequestTemplate> = {
    route: 'settings/apitemplates',
    icon: 'api',
    pageTitle: 'API templates',
    objectName: 'API template',
    objectId: 'HttpRequestTemplateId',
    noun: 'API',
    nameError: 'Enter API name',
  };

  /**
   * The function itself, not its result, so that a template is created only when one is needed.
   */
  protected readonly create = this.modelFactory.createHttpRequestTemplate;
  protected readonly records = () => this.state.Store?.HttpRequestTemplates ?? [];
}
