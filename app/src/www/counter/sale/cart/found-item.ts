import type { Item } from '@model/catalogue/item';

/** What another page's finder hands to the cart, as the `info` of the navigation. */
export interface FoundItem {
  itemScanned?: Item;
  itemSelected?: Item;
}
