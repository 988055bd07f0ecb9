/*
 * Fits the shared template menu to emails: it passes on the types that the host accepts and the
 * store's email templates, while the base class does the filtering and builds the texts.
 */
import { Component, input, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import type { TemplateType } from '@core/configuration/template-type';
import type { EmailTemplate } from '@model/templates/email-template';
import { KIT } from '../kit';
import { TemplateMenu } from './template-menu';

@Component({ selector: 'email-menu', imports: [KIT], templateUrl: './template-menu.html' })
export class EmailMenu extends TemplateMenu<EmailTemplate> {
  readonly emailTypes = input<readonly TemplateType[]>([]);
  readonly emailMenu = viewChild.required(MatMenu);

  protected readonly kind = { icon: 'email', noun: 'email', settingsPage: 'settings/emailtemplates' };
  protected readonly types = this.emailTypes;
  /**
   * A function rather than a stored list, so each call reads the store that is current by then.
   */
  protected readonly storeTemplates = () => this.state.Store?.EmailTemplates;
}
