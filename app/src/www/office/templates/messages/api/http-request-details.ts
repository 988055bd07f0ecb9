/*
 * Edits the template of an HTTP request. `TemplateEditor` follows the route, checks the form and
 * saves; this class adds the rows of headers, the types on offer and the switches that go with
 * them. It also puts a check of its own in the way of a save.
 */
import { Component, inject, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import { TagMenu } from '../common/tag-menu';
import { EDITOR_PARTS, TemplateEditor } from '../common/template-editor';
import { TYPES_WITH_AMOUNTS, TYPES_WITH_LINES } from '../common/template-rules';
import type { TemplateSwitch } from '../common/template-switches';
import { HttpRequestTemplateSettingsService } from './http-request-template-settings-service';

const { Transaction, Customer, Register, CustomerTransactionsList, BulkInvoice, EmployeeSchedule } = TemplateType;

@Component({
  selector: 'httpRequest-details',
  imports: [EDITOR_PARTS, TagMenu],
  templateUrl: './http-request-details.html',
  styles: '.header-row > mat-form-field { flex: 1 1 140px; min-inline-size: 0; }',
})
export class HttpRequestDetails extends TemplateEditor<HttpRequestTemplate> {
  protected readonly templates = inject(HttpRequestTemplateSettingsService);
  /**
   * Separate from the `tab` of the base class, which a failed save may move to a tab with a fault.
   */
  protected readonly part = signal('Headers');
  protected readonly types = [Transaction, Customer, Register, BulkInvoice, EmployeeSchedule];
  /**
   * Each switch names a field of the template and the types it is meant for, so the booking switch
   * is for transactions alone.
   */
  protected readonly switches: TemplateSwitch<HttpRequestTemplate>[] = [
    { field: 'Price', label: 'Price', types: TYPES_WITH_LINES },
    { field: 'AutoAddCurrency', label: 'Add currency sign for prices', types: TYPES_WITH_AMOUNTS },
    {
      field: 'Customer',
      label: 'Show customer info for each transaction',
      types: [CustomerTransactionsList, BulkInvoice],
    },
    { field: 'Booking', label: 'Booking/allocation info', types: [Transaction] },
  ];

  /**
   * Starts as an empty row. Both this and the deletion change the array in place.
   */
  protected addHeader(request: HttpRequestTemplate): void {
    request.HttpRequestHeaders.push({ Key: '', Value: '' });
  }

  protected deleteHeader(request: HttpRequestTemplate, position: number): void {
    // Goes by position, as a header has no id and two rows can be equal, such as two that are
    // still empty.
    request.HttpRequestHeaders.splice(position, 1);
  }

  protected override isSafe(request: HttpRequestTemplate): boolean {
    // The base class lets every template through. On false here, `save` ends before the fields are
    // checked, and the base class shows no message for it.
    return Utilities.isSafe(request.Template);
  }
}
