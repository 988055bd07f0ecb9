import type { HttpServiceProvider } from '@core/http/http-service-provider';
import type { Row } from '@core/storage/row';
import type { Item } from '@model/catalogue/item';
import type { StoreItem } from '@model/catalogue/store-item';
import type { Observable } from 'rxjs';

/** The records of an item and of its parent, in all the company's stores. */
export function storeRecordsOf(http: HttpServiceProvider, item: Item): Observable<Row<StoreItem>[] | null> {
  return http.get('items/GetItemAvailability', `itemId=${item.ItemId}&parentItemId=${item.ParentItemId ?? ''}`);
}
