/*
 * Lists the actions of a kiosk button, with pipes that turn the ids of templates and pages into
 * names.
 */
import { Component, input } from '@angular/core';
import type { KioskButtonAction } from '@model/kiosk/kiosk-page';
import { KIT } from '@shared/kit';
import {
  EmailTemplateIdToNamePipe,
  HttpRequestTemplateIdToNamePipe,
  PrintTemplateIdToNamePipe,
  TextMessageTemplateIdToNamePipe,
} from '@shared/pipes/lookup-pipes';
import { PageIdToPageNamePipe } from '../pages/page-id-to-page-name-pipe';
import { ACTION_ICONS, ActionsMenu } from './actions-menu';

/** The actions of one button. The list is changed in place, so its owner sees every change at once. */
@Component({
  selector: 'kiosk-actions-list',
  imports: [
    ActionsMenu,
    EmailTemplateIdToNamePipe,
    HttpRequestTemplateIdToNamePipe,
    KIT,
    PageIdToPageNamePipe,
    PrintTemplateIdToNamePipe,
    TextMessageTemplateIdToNamePipe,
  ],
  templateUrl: './actions-list.html',
  styles: `
    ul {
      margin: 0;
      padding: 0;
    }

    .list-row {
      gap: var(--space-2);
      padding-inline: 0;
    }
  `,
})
export class ActionsList {
  /**
   * Pass the button's own array, not a copy, or the changes made here would miss the button.
   */
  readonly actions = input.required<KioskButtonAction[]>();
  readonly showButtons = input(true);

  /**
   * A template can reach only members of its class, so the imported icons need a field. They come
   * from the actions menu, which keeps the two alike.
   */
  protected readonly icons = ACTION_ICONS;
}
