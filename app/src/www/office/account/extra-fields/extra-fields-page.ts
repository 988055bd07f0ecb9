/*
 * Puts the extra field settings on a page of their own, with a CompanyDraft that is made for this
 * page and through which pin changes are saved.
 */
import { Component } from '@angular/core';
import { KIT } from '@shared/kit';
import { CompanyDraft } from '../company/company-draft';
import { ExtraFieldSettings } from './extra-field-settings';

@Component({
  selector: 'extra-fields-page',
  imports: [ExtraFieldSettings, KIT],
  providers: [CompanyDraft],
  template: `
    <back-toolbar backUrl="settings/menu">Extra fields</back-toolbar>
    <div class="page-content narrow"><extra-field-settings /></div>
  `,
  host: { class: 'page' },
})
export class ExtraFieldsPage {}
