import { inject, Injectable, type Provider } from '@angular/core';
import { MatPaginatorIntl } from '@angular/material/paginator';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { FORM_PROVIDERS } from './form-providers';

@Injectable()
export class StorePaginatorLabels extends MatPaginatorIntl {
  override itemsPerPageLabel =
    (inject(StateProvider).currentViewSize ?? ViewSize.XS) > ViewSize.MD ? 'Items per page' : 'Per page';
}

/**
 * For the route table of every area but those on the way to the first line, which need no paginator. Shared services and
 * injectable pipes keep no state and live in the root.
 */
export const SHARED_PROVIDERS: Provider[] = [
  FORM_PROVIDERS,
  { provide: MatPaginatorIntl, useClass: StorePaginatorLabels },
];
