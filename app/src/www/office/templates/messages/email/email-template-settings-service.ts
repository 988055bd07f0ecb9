/*
 * Adapts the shared template list to the store's email templates: where they are kept, how an
 * empty one is made, and the words and route that the shared code uses for them.
 */
import { Injectable } from '@angular/core';
import type { EmailTemplate } from '@model/templates/email-template';
import { type TemplateKind, TemplateList } from '../common/template-list';

@Injectable({ providedIn: 'root' })
export class EmailTemplateSettingsService extends TemplateList<EmailTemplate> {
  /**
   * The last part of `route` must match the path in `MESSAGE_TEMPLATE_ROUTES`, or links to the
   * editor lead nowhere. `objectId` names the key that `addNew` fills and `duplicate` blanks.
   */
  readonly kind: TemplateKind<EmailTemplate> = {
    route: 'settings/emailtemplates',
    icon: 'email',
    pageTitle: 'Email templates',
    objectName: 'Email template',
    objectId: 'EmailTemplateId',
    noun: 'email',
    nameError: 'Enter email template name',
  };

  /**
   * Stored without binding, so a factory method that relied on its own `this` would get this
   * service instead.
   */
  protected readonly create = this.modelFactory.createEmail;
  /**
   * Looks the store up on every call, so a store that is loaded or replaced later is seen. Without
   * a store the list is empty.
   */
  protected readonly records = () => this.state.Store?.EmailTemplates ?? [];
}
