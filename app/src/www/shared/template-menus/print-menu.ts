/*
 * Fits the shared template menu to printing, with the store's print templates as its source and
 * the types given by the host as its filter.
 */
import { Component, input, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import type { TemplateType } from '@core/configuration/template-type';
import type { PrintTemplate } from '@model/templates/print-template';
import { KIT } from '../kit';
import { TemplateMenu } from './template-menu';

@Component({ selector: 'print-menu', imports: [KIT], templateUrl: './template-menu.html' })
export class PrintMenu extends TemplateMenu<PrintTemplate> {
  readonly printTypes = input<readonly TemplateType[]>([]);
  /**
   * Hosts pass this to `matMenuTriggerFor`, as the menu is opened by a button outside this
   * component.
   */
  readonly printMenu = viewChild.required(MatMenu);

  protected readonly kind = { icon: 'print', noun: 'print', settingsPage: 'settings/printtemplates' };
  protected readonly types = this.printTypes;
  protected readonly storeTemplates = () => this.state.Store?.PrintTemplates;
}
