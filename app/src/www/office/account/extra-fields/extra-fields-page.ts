import { Component } from '@angular/core';
import { ExtraFieldSettings } from './extra-field-settings';

@Component({
  selector: 'extra-fields-page',
  imports: [ExtraFieldSettings],
  template: '<div class="page-content narrow"><h1>Extra fields</h1><extra-field-settings /></div>',
  host: { class: 'page' },
})
export class ExtraFieldsPage {}
