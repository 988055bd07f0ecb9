/*
 * Sorts the links of the settings menu into titled groups of cards. Three lists of addresses
 * decide which store links belong together and in what order, and links that no list names follow
 * the general ones. The customer access and account links form groups of their own, in the order
 * given. Groups without cards are left out.
 */
import type { MenuLink } from '@core/state/state-records';
import type { StateProvider } from '@core/state/state-provider';

export type SettingsCard = Pick<MenuLink, 'Url' | 'Icon' | 'Title' | 'SubTitle'>;

export interface SettingsSection {
  title: string;
  cards: SettingsCard[];
}

type Menus = Pick<
  StateProvider,
  'settingLinks' | 'customerAccessLinks' | 'accountSettingsLinks' | 'enableProgressTracking'
>;

const ITEMS_URL = 'settings/itemsettings/items';
/**
 * The order here is the order of the cards.
 */
const generalSettingsUrls = [
  ITEMS_URL,
  'settings/paymentmethods',
  'settings/processlabels',
  'settings/surchargediscounts',
  'settings/notes',
  'settings/actions',
  'settings/registers',
];
const templateSettingsUrls = [
  'settings/emailtemplates',
  'settings/textmessagetemplates',
  'settings/printtemplates',
  'settings/pagetemplates',
  'settings/apitemplates',
];
const importSettingsUrls = [
  'settings/imports/store',
  'settings/imports/customers',
  'settings/imports/items',
  'settings/merge',
];

/** Groups the pages that the user may open. A page that no list names joins the general ones. */
export function settingsSections(menus: Menus): SettingsSection[] {
  const links = menus.settingLinks;
  // Links are matched by the end of their address, since they start with the root of the app:
  // '/app/settings/notes' matches 'settings/notes'. An entry without a link yields an empty array,
  // which flatMap drops. The order of the three lists must match the names on the left.
  const [general, templates, imports] = [generalSettingsUrls, templateSettingsUrls, importSettingsUrls].map((endings) =>
    endings.flatMap((ending) => links.find((link) => link.Url.endsWith(ending)) ?? []),
  );
  // Holds the link objects themselves, so the test for leftovers below compares identity, not
  // addresses.
  const placed = new Set([...general, ...templates, ...imports]);
  const section = (title: string, members: MenuLink[]) => ({
    title,
    cards: members.map((link) => toCard(link, menus)),
  });

  return [
    section('General settings', [...general, ...links.filter((link) => !placed.has(link))]),
    section('Templates', templates),
    section('Imports / Bulk updates', imports),
    section('Online access / Customer app', menus.customerAccessLinks),
    section('Account / Global settings', menus.accountSettingsLinks),
  ].filter(({ cards }) => cards.length);
}

function toCard({ Url, Icon, Title, SubTitle }: MenuLink, { enableProgressTracking }: Menus): SettingsCard {
  // Only the items card is affected, and only while progress tracking is off.
  const productsOnly = !enableProgressTracking && Url.endsWith(ITEMS_URL);
  return { Url, Icon, Title, SubTitle: productsOnly ? 'set up products' : SubTitle };
}
