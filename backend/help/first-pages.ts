/**
 * Builds the help pages that a new data file begins with, as HTML strings put together when the
 * module loads. Small helpers produce links, lists and headed sections for the articles.
 * `FIRST_PAGES` then places the articles between a table of contents derived from them and a page
 * whose copy is JSON rather than HTML. Links name their target by permalink, so a changed
 * permalink must be changed in the `link` calls that use it as well. The helpers insert texts as
 * they stand, which lets an entry hold markup and leaves escaping to the caller.
 */
const link = (permalink: string, text: string) => `<a href="/help/${permalink}">${text}</a>`;
/**
 * Entries are HTML and not plain text, so the result of `link` can be one of them or a part of
 * one. `list('ul', 'a', 'b')` gives four lines: the opening tag, two `li` items and the closing
 * tag.
 */
const list = (tag: 'ul' | 'ol', ...entries: string[]) =>
  `<${tag}>\n${entries.map((entry) => `<li>${entry}</li>`).join('\n')}\n</${tag}>`;
/**
 * Each key becomes a heading and its value the paragraph below it, in the order in which the
 * object lists them. JavaScript moves keys that are whole numbers to the front, so the order holds
 * only while headings are words.
 */
const sections = (texts: Record<string, string>) =>
  Object.entries(texts)
    .map(([heading, text]) => `<h2>${heading}</h2>\n<p>${text}</p>`)
    .join('\n');

/**
 * The table of contents is mapped from this array, so it follows this order, and an article added
 * here gets its entry there without further work. Titles are plain text: "Terms & Conditions"
 * holds a bare `&`, which becomes `&amp;` only where the contents page puts it into HTML. No
 * article has a domain yet; `writeFirstPages` adds it.
 */
const ARTICLES = [
  {
    Permalink: 'faq',
    Title: 'Frequently asked questions',
    Copy: sections({
      'Can I sell without the internet?': `Yes. Sales and new customers wait on the device, and are sent once when the connection returns. Card terminals need the connection. See ${link('troubleshooting', '<b>Troubleshooting</b>')}.`,
      'How does a customer pay on collection?':
        'Choose "On account" on the pay page. When they return, find the order in the transaction history, collect it and take the money.',
      'How do I cash up?':
        'Open Tools and close the register. Count each payment method; the page shows any difference.',
      'How do I change who is at the till?': 'Press your initials in the top corner. The next person enters their PIN.',
    }),
  },
  {
    Permalink: 'tips-tricks',
    Title: 'Tips and tricks',
    Copy: list(
      'ul',
      'Tap a tile several times for several garments.',
      'Park a sale to serve the next customer, and resume it from the transaction history.',
      'Tick several orders in a list to process, collect or pay them together.',
      `Put what you sell most on the first layout: see ${link('settings-layout', 'Arranging the sale screen')}.`,
    ),
  },
  {
    Permalink: 'troubleshooting',
    Title: 'Troubleshooting',
    Copy: sections({
      'The till says that the connection is lost':
        'Keep selling. Do not clear the browser’s data until the notice has gone, because unsent sales are kept there.',
      'A card payment could not be verified':
        'Look at the terminal or its receipt before you charge again, so that the customer does not pay twice.',
      'Nothing prints':
        'Check the printer that the print template names. Receipt printers and cash drawers need the desktop or mobile app.',
      'Still stuck?': `${link('create-support-ticket', 'Create a support ticket')}, and tell us what you saw.`,
    }),
  },
  {
    Permalink: 'settings-items',
    Title: 'Setting up products and services',
    Copy: list(
      'ol',
      'Open Settings and then Items.',
      'Add an item with its name, price, category and taxes. A long list is quicker to import from a CSV or Excel file.',
      'Switch on progress and collection tracking for work that you take in and hand back later.',
      `Then ${link('settings-layout', 'add it to a layout')}, so that it has a tile.`,
    ),
  },
  {
    Permalink: 'settings-layout',
    Title: 'Arranging the sale screen',
    Copy: list(
      'ol',
      'Open Settings, Items and then Layouts.',
      'Create a layout, and add it to your register.',
      'Put items on it with "Add item to layout". Each layout is a tab of the sale screen.',
    ),
  },
  {
    Permalink: 'changelog',
    Title: 'Changelog',
    Copy: sections({
      'Beyond the counter': 'Calendars, staff hours, reports, imports, pay links, online booking and the kiosk.',
      'At the counter': 'Sales, payments, orders, customers, printing and messages, also without a connection.',
    }),
  },
  {
    Permalink: 'terms-conditions',
    Title: 'Terms & Conditions',
    Copy: '<p>This installation is for trying the product. It sends no mail or text and charges no card. Whoever runs it for real shops publishes their own terms on this page.</p>',
  },
  {
    Permalink: 'privacy-policy',
    Title: 'Privacy Policy',
    Copy: '<p>This installation keeps what you enter in a file on the computer that runs it, and in your browser. Nothing is sent elsewhere. Whoever runs it for real shops publishes their own policy on this page.</p>',
  },
];

/** The ids name no real videos: the local build shows a stand-in for the player. */
const VIDEOS = [
  { Title: 'Your first sale', Description: 'From the customer to the receipt.', VideoSource: 'first-sale' },
  { Title: 'Processing an order', Description: 'Unit by unit, up to its collection.', VideoSource: 'processing' },
  { Title: 'Closing the register', Description: 'Counting up at the end of the day.', VideoSource: 'closing' },
];

/** What a new data file starts with. Authors change them under "/pages". */
export const FIRST_PAGES = [
  {
    Permalink: 'menu',
    Title: 'Table of contents',
    Copy: list('ul', ...ARTICLES.map(({ Permalink, Title }) => link(Permalink, Title.replace('&', '&amp;')))),
  },
  ...ARTICLES,
  { Permalink: 'training-videos', Title: 'Training videos', Copy: JSON.stringify(VIDEOS, null, 2) },
];
