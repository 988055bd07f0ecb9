/*
 * Adapts the shared template list to the store's text message templates, with a shorter title for
 * the dialog on the smallest screens.
 */
import { Injectable } from '@angular/core';
import { ViewSize } from '@core/state/view-size';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import { type TemplateKind, TemplateList } from '../common/template-list';

@Injectable({ providedIn: 'root' })
export class TextMessageTemplateSettingsService extends TemplateList<TextMessageTemplate> {
  /**
   * `noun` is built into the shared titles and messages, as in "New text message template", so it
   * stays in lower case.
   */
  readonly kind: TemplateKind<TextMessageTemplate> = {
    route: 'settings/textmessagetemplates',
    icon: 'textsms',
    pageTitle: 'Text message templates',
    objectName: 'Text message template',
    objectId: 'TextMessageTemplateId',
    noun: 'text message',
    nameError: 'Enter text message (SMS) template name',
  };

  protected readonly create = this.modelFactory.createTextMessage;
  /**
   * Read from the store on each call; empty while there is no store.
   */
  protected readonly records = () => this.state.Store?.TextMessageTemplates ?? [];

  /**
   * Asked for each time the name dialog opens, so it goes by the screen size at that moment.
   */
  protected override newTitle(): string {
    return this.state.currentViewSize === ViewSize.XS ? 'New SMS template' : super.newTitle();
  }
}
