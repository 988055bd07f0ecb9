/*
 * Lists the store's text message templates like its sibling menus, and adds a command for writing
 * a message on the spot. The command first needs a sender id: with one it opens the message
 * dialog, without one it explains the lack and, where possible, leads to the stores page. A
 * written message leaves through the same output as a picked template, so the host handles both
 * alike.
 */
import { Component, inject, input, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import type { TemplateType } from '@core/configuration/template-type';
import { ModelFactory } from '@model/model-factory';
import { RecipientType } from '@model/templates/recipient-type';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import { filter } from 'rxjs';
import { EntryFormDialogProvider } from '../entry-form/entry-form-dialog-provider';
import { KIT } from '../kit';
import { type MenuCommand, TemplateMenu } from './template-menu';

const CUSTOM_MESSAGE = 'Send custom text message';
const STORES_PAGE = 'account/stores';

@Component({ selector: 'text-message-menu', imports: [KIT], templateUrl: './template-menu.html' })
export class TextMessageMenu extends TemplateMenu<TextMessageTemplate> {
  readonly textMessageTypes = input<readonly TemplateType[]>([]);
  readonly textMessageMenu = viewChild.required(MatMenu);

  protected readonly kind = { icon: 'sms', noun: 'textMessage', settingsPage: 'settings/textmessagetemplates' };
  protected readonly types = this.textMessageTypes;
  protected readonly storeTemplates = () => this.state.Store?.TextMessageTemplates;
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  /**
   * Built once, so the menu gets the same object at every check. The arrow function puts off the
   * work until the entry is chosen.
   */
  readonly #customMessage: MenuCommand = { icon: 'chat', label: CUSTOM_MESSAGE, run: () => this.#compose() };

  protected override command(): MenuCommand | undefined {
    // Without a signed-in store user, or without the right in their role, the menu has no extra
    // entry.
    return this.state.currentStoreUser?.Role.canSendCustomTextMessages ? this.#customMessage : undefined;
  }

  #compose(): void {
    const Sender = this.state.Store?.TextMessageSettings.SenderID;
    if (!Sender) return this.#offerToSetSender();

    // Only the first accepted type is passed on, or `undefined` when there are none. The filter
    // below ends the matter on an empty result, so nothing is emitted then.
    this.#entryForms
      .showCustomTextMessageDialog(
        CUSTOM_MESSAGE,
        'Enter your message here...',
        'Message cannot be empty',
        this.types().at(0),
      )
      .pipe(filter(Boolean))
      .subscribe((Template) => {
        // The names are capitalised to match the template's properties, as they are copied over
        // the fresh record by name.
        const fields = { Template, Sender, RecipientType: RecipientType.Default };
        this.onAction.emit(Object.assign(this.#factory.createTextMessage(), fields));
      });
  }

  #offerToSetSender(): void {
    const [title, text] = ['Sender ID not set', 'Sender ID not defined. Set sender id for current store.'];
    // Users without a link to the stores page could not follow the offer, so they only get the
    // message.
    if (!this.state.allLinks.some(({ Url }) => Url.endsWith(STORES_PAGE)))
      return void this.dialogs.showMessage(title, text, 'OK');
    this.dialogs
      .showYesNo(title, text, 'Set Sender ID', 'Cancel')
      .pipe(filter(Boolean))
      .subscribe(() => this.leaveFor(STORES_PAGE));
  }
}
