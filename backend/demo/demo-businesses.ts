/*
 * Builds a company with one bare store and one furnished store per business, and returns the
 * records that present the furnished ones. Each business goes through the same steps: create the
 * store, stock its departments, fit it out, then draw pictures of its register. The shop details
 * are placeholders throughout, so the templates made from them name no particular shop.
 */
import { escapeHtml } from '@core/utilities/escape-html';
import type { Context, StoreContext } from '../frame/context';
import { placeholder } from '../imports/store-details';
import { images } from '../media/images-controller';
import { paymentMethods, registers } from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import { createEmptyStore } from '../stores/empty-store';
import { companies } from '../stores/store-records';
import { type Department, DEPARTMENTS } from './catalogue';
import { Stocker } from './items';
import { addPicture, pictureOf } from './pictures';
import { fitOut } from './shop';
import { addTemplates, type Shop } from './templates';

/** The company that holds the demonstration businesses, and the bare store that an empty one starts from. Nobody can sign in to it. */
export const SHOWROOM = {
  companyId: '3b9d6e52-0c7a-4f18-b6a4-5e2f8c1d7b01',
  bareStoreId: '3b9d6e52-0c7a-4f18-b6a4-5e2f8c1d7b02',
};

/**
 * `departments` must match names in the catalogue and `avatar` is the name of a picture. The other
 * fields go unchanged into the presenting record.
 */
const BUSINESSES = [
  {
    Title: 'Dry cleaner',
    Subtitle: 'Garments, bedding and laundry',
    Description:
      'Shirts, suits, dresses and household laundry, tracked piece by piece from drop-off to collection, with garment labels and ready messages.',
    avatar: 'Suit',
    departments: ['Dry cleaning', 'Laundry'],
  },
  {
    Title: 'Tailor',
    Subtitle: 'Alterations and repairs',
    Description:
      'Hems, zips and repairs with their working times and their own ticket numbers, and a small shelf of goods with stock control.',
    avatar: 'Hem trousers',
    departments: ['Alterations', 'Shop'],
  },
];

const [NAME, EMAIL] = [placeholder('StoreName'), placeholder('Email')];
/**
 * Shared by the bare store and the furnished ones.
 */
const ANY_SHOP: Shop = {
  name: NAME,
  address: `${placeholder('AddressLine1')} ${placeholder('AddressLine2')}`,
  phone: placeholder('Phone'),
  letterhead: {
    title: NAME,
    shortTitle: NAME,
    place: NAME,
    sender: '',
    taxLabel: 'Includes tax',
    replyTo: EMAIL,
    accounts: EMAIL,
    logo: placeholder('Logo'),
    website: placeholder('Website'),
  },
};

/** Makes the showroom, and gives the records that present its businesses. */
export function openShowroom(context: Context): Fields[] {
  // Clears the store id, as the company exists before any of its stores. Each store's context is
  // later derived from this one.
  const company = { ...context, companyId: SHOWROOM.companyId, storeId: undefined };
  companies.create(company, { Name: 'Showroom' });
  // Creates the store and returns a context pointing at it, so that what follows is written there.
  const openStore = (fields: Fields) => ({
    ...company,
    storeId: createEmptyStore(company, fields).StoreId,
    userId: '',
  });
  // Only this store is given a fixed id, by which other code can refer to it.
  fitOutBarely(openStore({ StoreId: SHOWROOM.bareStoreId, Name: 'Empty store' }));

  // Takes out `avatar` and the department names, so that `texts` holds just what is copied into
  // the record.
  return BUSINESSES.map(({ avatar, departments: names, ...texts }) => {
    const store = openStore({ Name: texts.Title });
    // Keeps the catalogue's order. A name that isn't in the catalogue is dropped without an error.
    const departments = DEPARTMENTS.filter(({ name }) => names.includes(name));
    const stocker = new Stocker({ pictures: true, departments });
    stocker.stock(store);
    // Comes after stocking, because it is handed the attribute ids that the stocker holds.
    fitOut(store, ANY_SHOP, { attributeIds: stocker.attributeIds, automaticActions: true });
    const shots = departments.map((department) => ({
      ImageSource: addressOf(addScreenShot(store, department)),
      Description: `The "${department.name}" buttons of the register`,
    }));
    const Avatar = addressOf(addPicture(store, avatar));
    return { ...texts, StoreId: store.storeId, Avatar, ScreenShots: JSON.stringify(shots) };
  });
}

function fitOutBarely(store: StoreContext): void {
  // The method is created first, since the register refers to it by id. Cash with an empty float
  // is all this store accepts.
  const { PaymentMethodId } = paymentMethods.create(store, { Name: 'Cash', UsedFor: 0, AccountCode: '' });
  addTemplates(store, ANY_SHOP, []);
  registers.create(store, { Name: 'Register', PaymentMethods: JSON.stringify([{ PaymentMethodId, CashFloat: 0 }]) });
}

const addressOf = (imageId = '') => `/api/images/${imageId}`;

/**
 * In pixels. `gap` also serves as the margin around the grid.
 */
const TILE = { width: 170, height: 190, columns: 5, gap: 16 };

/** Draws a department's tiles as the till shows them. */
function addScreenShot(store: StoreContext, { name, products }: Department): string {
  const { width, height, columns, gap } = TILE;
  // At most three rows of five; further products are not drawn.
  const tiles = products.slice(0, columns * 3).map((product, index) => {
    // Counts columns first, then rows. Index 7 is column 2 of row 1, so x = 16 + 2 × 186 = 388 and
    // y = 16 + 206 = 222.
    const [x, y] = [gap + (index % columns) * (width + gap), gap + Math.floor(index / columns) * (height + gap)];
    return `<g transform="translate(${x} ${y})">
      <rect width="${width}" height="${height}" rx="16" fill="#fff" stroke="#d5d9e0"/>
      <image x="29" y="12" width="112" height="112" href="data:image/png;base64,${pictureOf(product.name)?.ImageData}"/>
      <text x="85" y="150" font-weight="600">${escapeHtml(product.name)}</text>
      <text x="85" y="174" fill="#5a6270">${product.price.toFixed(2)}</text></g>`;
  });
  // Used for the drawing and its background alike. Fifteen tiles give 946 by 634; fewer tiles
  // reduce the height but never the width.
  const size = `width="${gap + columns * (width + gap)}" height="${gap + Math.ceil(tiles.length / columns) * (height + gap)}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} font-family="sans-serif" font-size="16" text-anchor="middle">
    <rect ${size} rx="20" fill="#f2f4f8"/>${tiles.join('')}</svg>`;
  // The picture is kept as base64, and created without a store id, under the company alone.
  const ImageData = Buffer.from(svg).toString('base64');
  return images.create({ ...store, storeId: undefined }, { Name: `${name}.svg`, ImageData }).ImageId;
}
