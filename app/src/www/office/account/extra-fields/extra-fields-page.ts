import { Component } from '@angular/core';
import { CompanyDraft } from '../company/company-draft';
import { ExtraFieldSettings } from './extra-field-settings';

@Component({
  selector: 'extra-fields-page',
  imports: [ExtraFieldSettings],
  providers: [CompanyDraft],
  template: '<div class="page-content narrow"><h1>Extra fields</h1><extra-field-settings /></div>',
  host: { class: 'page' },
})
export class ExtraFieldsPage {}
