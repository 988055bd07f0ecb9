/*
 * Describes the demo shop's range as plain data: departments with their products, the add-ons, and
 * the price books of particular groups of customers. A department holds what its items share, and
 * a product adds its own fields or gives another value, as 'Hem dress' does with 35 minutes where
 * its department has 20. Products are tied to bundles and price books by name alone.
 */
import type { Fields } from '../storage/fields';

// What the shop sells. Tests rely on these names and prices, which include 10% GST.

export interface Product {
  /**
   * Bundles and price books refer to a product by this name, so a change here has to be made there
   * too.
   */
  name: string;
  /**
   * For a product with variants this repeats the price of the first one: 26 for the suit, 19 for
   * the dress.
   */
  price: number;
  /** The folder that holds it on its layout. */
  group?: string;
  /** The attributes, then each variant's values and price. */
  variants?: { by: string[]; prices: [...values: string[], price: number][] };
  /** The name, quantity and unit price of each line. */
  bundle?: [name: string, quantity: number, price: number][];
  /**
   * Item fields beyond name and price, for what sets this product apart from the rest of its
   * department.
   */
  fields?: Fields;
}

/**
 * One group of products. The name does double duty, so renaming a department renames its category
 * and its layout together.
 */
export interface Department {
  /** Names both the category and the layout. */
  name: string;
  /**
   * Fields of the category itself, not of its items. Alterations use it for a prefix and a number
   * sequence of their own.
   */
  category?: Fields;
  /** What all its items have in common. */
  fields: Fields;
  products: Product[];
}

/**
 * Shared by the three departments that do work on a customer's things. The 'Shop' department sells
 * goods and tracks stock instead.
 */
const WORKED_ON = { ProgressTracking: true, CollectionTracking: true, DueDateTimeTracking: true };
/**
 * Without this an item takes no extras. It is set on single products, such as the jacket and the
 * coat, and not on a whole department.
 */
const WITH_ADD_ONS = { AllowAddOns: true };

/**
 * In a variant's row the values stand in the order of `by`, with the price last. The price of a
 * bundle is the sum of its lines: 'Business week' is 5 × 5 + 2 × 10 = 45, where the same pieces
 * bought singly come to 5 × 6.5 + 2 × 12 = 56.5. When a line's price changes, the bundle's own
 * price has to change with it.
 */
export const DEPARTMENTS: Department[] = [
  {
    name: 'Dry cleaning',
    fields: WORKED_ON,
    products: [
      { name: 'Shirt', price: 6.5 },
      { name: 'Trousers', price: 12 },
      { name: 'Jacket', price: 16, fields: WITH_ADD_ONS },
      {
        name: 'Suit',
        price: 26,
        fields: { Pieces: 2 },
        variants: {
          by: ['Style', 'Service'],
          prices: [
            ['2 piece', 'Dry clean', 26],
            ['2 piece', 'Press only', 16],
            ['3 piece', 'Dry clean', 33],
            ['3 piece', 'Press only', 21],
          ],
        },
      },
      {
        name: 'Dress',
        price: 19,
        fields: WITH_ADD_ONS,
        variants: {
          by: ['Fabric'],
          prices: [
            ['Cotton', 19],
            ['Silk', 27],
            ['Beaded', 38],
          ],
        },
      },
      { name: 'Blouse', price: 10.5 },
      { name: 'Skirt', price: 12.5 },
      { name: 'Jumper', price: 13 },
      { name: 'Coat', price: 28, fields: WITH_ADD_ONS },
      {
        name: 'Business week',
        price: 45,
        bundle: [
          ['Shirt', 5, 5],
          ['Trousers', 2, 10],
        ],
      },
      { name: 'Tie', price: 8, group: 'Accessories' },
      { name: 'Scarf', price: 9.5, group: 'Accessories' },
      { name: 'Hat', price: 14, group: 'Accessories' },
      { name: 'Dinner suit', price: 36, group: 'Formal wear', fields: { Pieces: 2 } },
      { name: 'Evening gown', price: 48, group: 'Formal wear' },
      { name: 'Wedding dress', price: 240, group: 'Formal wear', fields: { AutoEditPopup: true } },
    ],
  },
  {
    name: 'Laundry',
    fields: WORKED_ON,
    products: [
      { name: 'Wash and fold', price: 4.8, fields: { SoldBy: 1, UnitText: 'kg', AutoEditPopup: true } },
      { name: 'Ironing', price: 3.5 },
      {
        name: 'Doona',
        price: 34,
        variants: {
          by: ['Size'],
          prices: [
            ['Single', 34],
            ['Queen', 42],
            ['King', 48],
          ],
        },
      },
      { name: 'Sheet set', price: 18, group: 'Bedding' },
      { name: 'Blanket', price: 26, group: 'Bedding' },
      { name: 'Pillow', price: 15, group: 'Bedding' },
      { name: 'Tablecloth', price: 17 },
      { name: 'Curtains', price: 11, fields: { SoldBy: 2, UnitText: 'm²', AutoEditPopup: true } },
    ],
  },
  {
    name: 'Alterations',
    category: { Prefix: 'A', SeparateSequence: true },
    fields: { ...WORKED_ON, TurnaroundTimeMinutes: 20 },
    products: [
      { name: 'Hem trousers', price: 22 },
      { name: 'Hem dress', price: 35, fields: { TurnaroundTimeMinutes: 35 } },
      { name: 'Take in waist', price: 30, fields: { TurnaroundTimeMinutes: 30 } },
      { name: 'Shorten sleeves', price: 42, fields: { TurnaroundTimeMinutes: 45 } },
      {
        name: 'New zip',
        price: 28,
        fields: { AllowAddSubitems: true },
        variants: {
          by: ['Garment'],
          prices: [
            ['Trousers', 28],
            ['Dress', 38],
            ['Jacket', 55],
          ],
        },
      },
      { name: 'Sew on button', price: 3, group: 'Repairs', fields: { TurnaroundTimeMinutes: 5 } },
      { name: 'Mend seam', price: 14, group: 'Repairs', fields: { TurnaroundTimeMinutes: 15 } },
      { name: 'Patch', price: 18, group: 'Repairs' },
    ],
  },
  {
    name: 'Shop',
    fields: { StockTracking: true, Stock: 40 },
    products: [
      { name: 'Lint roller', price: 5.5, fields: { SKU: '9300000000019', SupplyPrice: 2.1 } },
      { name: 'Garment bag', price: 9, fields: { SKU: '9300000000026', SupplyPrice: 3.4 } },
      { name: 'Cedar hanger', price: 12, fields: { SKU: '9300000000033', SupplyPrice: 5 } },
      { name: 'Collar stays', price: 4, fields: { SKU: '9300000000040', SupplyPrice: 1.2 } },
      { name: 'Wool wash', price: 14.5, fields: { SKU: '9300000000057', SupplyPrice: 6.8 } },
    ],
  },
];

/** Offered on the lines that allow them, and on no layout. */
export const ADD_ONS: Department = {
  name: 'Extras',
  fields: { IsAddOn: true },
  products: [
    { name: 'Stain removal', price: 5 },
    { name: 'Waterproofing', price: 12 },
    { name: 'Hand finish', price: 4 },
    { name: 'Same day', price: 8 },
  ],
};

/**
 * The outer key names the price book and the inner keys name products. A variant goes by the name
 * of its head followed by its values in the order of `by`, as in 'Suit 2 piece Dry clean', here 22
 * instead of 26. Only products with a special price are listed, so a corporate shirt is 5 instead
 * of 6.5, while a coat has no entry.
 */
export const PRICE_BOOKS: Record<string, Record<string, number>> = {
  Corporate: { Shirt: 5, Trousers: 10, Jacket: 14, Blouse: 9, Skirt: 10.5, Tie: 6, 'Suit 2 piece Dry clean': 22 },
  Hospitality: { 'Wash and fold': 3.9, 'Sheet set': 14, Tablecloth: 12, Blanket: 21 },
};
