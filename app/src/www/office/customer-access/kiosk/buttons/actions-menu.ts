/*
 * Turns a choice in a Material menu into one kiosk button action. The template hands each choice
 * to `pick`, which emits a type and payload pair. Nothing is stored here, so keeping the action is
 * up to the listener.
 */
import { Component, output, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import { TemplateType } from '@core/configuration/template-type';
import type { KioskButtonAction } from '@model/kiosk/kiosk-page';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { HttpRequestMenu } from '@shared/template-menus/http-request-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { TextMessageMenu } from '@shared/template-menus/text-message-menu';
import { PageMenu } from '../pages/page-menu';

type ActionType = KioskButtonAction['type'];

/**
 * Typed as a full record, so a new action type does not compile until it has an icon.
 */
export const ACTION_ICONS: Record<ActionType, string> = {
  'mark collected': 'shopping_basket',
  print: 'print',
  email: 'email',
  'text message': 'sms',
  api: 'api',
  goto: 'arrow_forward',
};

/** Picks an action and its template or page. The host opens it. */
@Component({
  selector: 'actions-menu',
  imports: [EmailMenu, HttpRequestMenu, KIT, PageMenu, PrintMenu, TextMessageMenu],
  templateUrl: './actions-menu.html',
})
export class ActionsMenu {
  readonly onAction = output<KioskButtonAction>();
  readonly menu = viewChild.required(MatMenu);

  protected readonly icons = ACTION_ICONS;
  protected readonly types = [TemplateType.Transaction, TemplateType.Customer];

  /**
   * Without a template or page the payload is empty: `pick('mark collected')` emits that type with
   * `''`.
   */
  protected pick(type: ActionType, payload = ''): void {
    this.onAction.emit({ type, payload });
  }
}
