import type { Provider } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import { MAT_FORM_FIELD_DEFAULT_OPTIONS, type MatFormFieldDefaultOptions } from '@angular/material/form-field';
import { StoreDateAdapter, StoreDateFormats } from './store-date-adapter';

const FORM_FIELD_DEFAULTS: MatFormFieldDefaultOptions = { appearance: 'outline', subscriptSizing: 'dynamic' };

/** Also provided in the root, because dialogs are created there and not in the area that opens them. */
export const FORM_PROVIDERS: Provider[] = [
  { provide: DateAdapter, useExisting: StoreDateAdapter },
  { provide: MAT_DATE_FORMATS, useValue: StoreDateFormats },
  { provide: MAT_FORM_FIELD_DEFAULT_OPTIONS, useValue: FORM_FIELD_DEFAULTS },
];
