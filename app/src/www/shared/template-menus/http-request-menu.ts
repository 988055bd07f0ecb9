/*
 * Fits the shared template menu to HTTP requests: the host's types and the store's request
 * templates go to the base class, which matches the one against the other.
 */
import { Component, input, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import type { TemplateType } from '@core/configuration/template-type';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import { KIT } from '../kit';
import { TemplateMenu } from './template-menu';

@Component({ selector: 'http-request-menu', imports: [KIT], templateUrl: './template-menu.html' })
export class HttpRequestMenu extends TemplateMenu<HttpRequestTemplate> {
  readonly httpRequestTypes = input<readonly TemplateType[]>([]);
  readonly httpRequestMenu = viewChild.required(MatMenu);

  protected readonly kind = { icon: 'api', noun: 'httpRequest', settingsPage: 'settings/apitemplates' };
  /**
   * An input signal is called like a function, so it can stand in for the base's `types()` method.
   * It must come after the input that it copies.
   */
  protected readonly types = this.httpRequestTypes;
  protected readonly storeTemplates = () => this.state.Store?.HttpRequestTemplates;
}
