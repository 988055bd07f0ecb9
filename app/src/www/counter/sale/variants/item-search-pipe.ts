import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import { valueAt } from './variant-levels';

/** The items whose name, or else whose value of the given attribute, contains the text. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'itemsearch' })
export class ItemSearchPipe implements PipeTransform {
  transform(items: readonly Item[] | undefined, text: string, attributeId?: string): readonly Item[] {
    if (!items || !text) return items ?? [];
    const wanted = text.toLowerCase();
    return items.filter((item) =>
      (attributeId ? valueAt(item, attributeId) : item.Name).toLowerCase().includes(wanted),
    );
  }
}
