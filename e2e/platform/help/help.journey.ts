/*
 * Drives the help in a browser in its two forms: full pages under /help for a visitor, and a panel
 * beside the till for a signed-in user. The small helpers above the tests find elements by role
 * and accessible name. Several tests steer the service through `backend`: they hold, fail or drop
 * a reply, act on the page, and then read back what was stored. Tickets and feedback are found
 * again by a random value or the company id, so rows from elsewhere don't disturb the counts. Two
 * tests also set or read session values, which decide what opens after a reload.
 */
import { LocalKey } from '@core/databases/local-key';
import type { Page } from '@playwright/test';
import { test as desktopTest } from '../../desktop/fixtures';
import { expect, test } from '../../fixtures';
import { expectAccessible } from '../../screen-checks';
import { sessionValue, setSessionValue } from '../../session';

const FAQ = 'Frequently asked questions';

/**
 * Role names match as case-insensitive substrings by default. Without `exact`, "Help" would also
 * find "Help home" and "Back" would find "Send us a feedback", and an action on two matches
 * throws.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const panelOf = (page: Page) => page.getByRole('complementary', { name: 'Help' });

async function openHelp(page: Page, entry: string): Promise<void> {
  await button(page, 'Help').click();
  await page.getByRole('menuitem', { name: entry }).click();
}

/**
 * Fills one field after another in the order of the record. The keys match as substrings, so each
 * must pick out a single textbox on the page.
 */
async function fill(page: Page, fields: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(fields)) await page.getByRole('textbox', { name }).fill(value);
}

/**
 * A function and not a constant, because every call must give a new company name: the ticket test
 * finds its own row by it.
 */
const visitor = () => ({
  'Company name': crypto.randomUUID(),
  'Contact name': 'Ann',
  'Reply email': 'ann@example.com',
});

test('a visitor searches the help, follows a link and comes back @main', async ({ page }) => {
  await page.goto('/help');
  await expect(page).toHaveTitle('Vendaro - Help');
  await page.getByRole('combobox', { name: 'Search help' }).fill('cash up');
  await page.getByRole('option', { name: FAQ }).click();
  await expect(page).toHaveURL('/help/faq');
  await expect(page).toHaveTitle(FAQ);

  await page.locator('article b').click();
  await expect(page).toHaveURL('/help/troubleshooting');
  await button(page, 'Back').click();
  await expect(heading(page, FAQ)).toBeVisible();

  await page.goto('/help/terms-conditions');
  await expect(heading(page, 'Terms & Conditions')).toBeVisible();
  // The encoded slash and question mark keep this a single path segment; decoded it reads
  // "../Search?searchText=a". No help page has that name, so the help home must appear, with
  // neither a spinner left turning nor an empty article.
  await page.goto('/help/..%2FSearch%3FsearchText=a');
  await expect(button(page, 'FAQs')).toBeVisible();
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await expect(page.getByRole('article')).toHaveCount(0);
  await expectAccessible(page);
});

test('help stands beside the cart, or over it on a phone', async ({ page, backend, signIn, shell, till }) => {
  await signIn();
  await page.getByRole('button', { name: /^Shirt .*6\.50/ }).click();
  await openHelp(page, 'FAQ');
  const panel = panelOf(page);
  await expect(panel.getByRole('heading', { name: FAQ })).toBeVisible();
  // The cart has to make room and not be covered: its main area may be at most 830 pixels wide
  // (1280 - 450). The width is polled because the layout may still be changing when the heading
  // shows.
  await expect.poll(async () => (await page.getByRole('main').boundingBox())?.width).toBeLessThanOrEqual(1280 - 450);

  await button(page, 'Help home').click();
  await expect(button(page, 'Training videos')).toHaveCount(0);
  await button(page, 'FAQs').click();
  await panel.locator('article b').click();
  await expect(heading(page, 'Troubleshooting')).toBeVisible();
  // Looked up inside the panel, so that a Back button elsewhere on the page can't be the one that
  // is pressed.
  await panel.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(heading(page, FAQ)).toBeVisible();
  await expect(panel.getByRole('button', { name: 'Back', exact: true })).toBeHidden();
  // Moving about in the panel must leave the address and the cart alone: the shirt picked at the
  // start is still its one line.
  await expect(page).toHaveURL('/app/transact/cart');
  await expect(till.cart.lines).toHaveCount(1);

  // The page that was asked for last stays, whichever reply is slower.
  await button(page, 'Help home').click();
  // Keeps the FAQ reply waiting while the Changelog is asked for and shown, so the older request
  // is answered last.
  await backend.hold({ path: 'pages/getpage/faq' });
  await button(page, 'FAQs').click();
  await button(page, 'Changelog').click();
  await expect(heading(page, 'Changelog')).toBeVisible();
  await backend.release();
  // This check also gives the released FAQ reply time to arrive. The heading is then asserted
  // again, since right after the release it could still be right merely because nothing had come
  // in yet.
  await expectAccessible(page);
  await expect(heading(page, 'Changelog')).toBeVisible();

  await panel.getByRole('button', { name: 'Close' }).click();
  await expect(panel).toBeHidden();
  // At this width the same help opens as a dialog over the page, which is why it is looked up by
  // another role from here on.
  await page.setViewportSize({ width: 375, height: 740 });
  await shell.choose('Help', 'FAQ');
  await expect(page.getByRole('dialog').getByRole('heading', { name: FAQ })).toBeVisible();
  await shell.answer('Close');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

desktopTest(
  'on the desktop a link for a new window goes to the browser',
  async ({ page, backend, signIn, desktop }) => {
    const Copy = '<a href="https://help.example/more" target="_blank"><b>More</b></a>';
    // With status 200 and a body, `fail` serves a prepared page instead of an error. The variable
    // is named Copy because the shorthand makes it the field name of the reply.
    await backend.fail({ path: 'pages/getpage/faq', status: 200, body: { Title: FAQ, Permalink: 'faq', Copy } });
    await signIn();
    await openHelp(page, 'FAQ');
    await page.getByText('More', { exact: true }).click();
    // Comparing the whole list also proves that the link was handed over once. It is polled
    // because the hand-over may finish after the click returns.
    await expect.poll(() => desktop.openedLinks).toEqual(['https://help.example/more']);
  },
);

test('a ticket is stored once, and stays on the screen until then', async ({ page, backend, signIn, shell }) => {
  // Narrows the stored tickets to those of one sender. The callers compare the result with a
  // one-element array, which must match in length too, so a second copy of a ticket fails the
  // test.
  const ticketsBy = async (field: string, value: string) =>
    (await backend.supportMessages('SupportTickets')).filter((ticket) => ticket[field] === value);
  const stranger = visitor();
  await page.goto('/help/create-support-ticket');
  // The description is still missing here, so the form must refuse to submit until the next fill
  // adds it.
  await fill(page, { ...stranger, Subject: 'Hello' });
  await expect(button(page, 'Submit ticket')).toBeDisabled();
  await fill(page, { Description: 'Is there a trial?' });
  await button(page, 'Submit ticket').click();
  await expect(page.getByRole('heading', { name: 'Support ticket has been sent' })).toBeVisible();
  expect(await ticketsBy('Company', stranger['Company name'])).toMatchObject([
    { StoreId: 'Not logged-in', CompanyId: 'Not logged-in', UserId: 'Not logged-in' },
  ]);

  await signIn();
  await openHelp(page, 'Create a support ticket');
  await fill(page, { Subject: 'Printer', Description: 'It only hums.' });
  // Escape must not close the panel or lose the draft; the steps below go on with the same text.
  await page.keyboard.press('Escape');
  await backend.fail({ path: 'SupportTickets' });
  await button(page, 'Submit ticket').click();
  await expect(shell.toast('The service could not be reached.')).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Description' })).toHaveValue('It only hums.');

  await backend.comeBack();
  // This time the ticket reaches the service but its first answer is lost. The form must still end
  // in success, and the list read below must hold one ticket, not two.
  await backend.dropReply({ path: 'SupportTickets', times: 1 });
  await button(page, 'Submit ticket').click();
  await expect(panelOf(page).getByRole('heading', { name: 'Support ticket has been sent' })).toBeVisible();
  // The signed-in form was given no contact details, so the stored ones must come from the
  // account.
  const { userId, userName, displayName } = backend.users.owner;
  expect(await ticketsBy('CompanyId', backend.companyId)).toMatchObject([
    { Contact: displayName, ReplyEmail: userName, StoreId: backend.storeId, UserId: userId, Subject: 'Printer' },
  ]);
});

test('a ticket beside the PIN pad and the pad each keep their own keys', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
}) => {
  const description = page.getByRole('textbox', { name: 'Description' });
  await signIn();
  await openHelp(page, 'Create a support ticket');
  await description.focus();
  // As the inactivity lock does, this leaves the focus where it is.
  await shell.toolbar.getByRole('button', { name: 'Switch user' }).dispatchEvent('click');
  await expect(pinPad.root).toBeVisible();
  // Were the focus left in the field, a PIN typed for the pad would end up in the ticket.
  await expect(description).not.toBeFocused();

  // Typed key by key, so the pad gets its chance to react to the 2 and to Enter, both of which
  // belong to the description here.
  await description.pressSequentially('Till 2\nhums');
  await description.blur();
  // With the field blurred the same kinds of key belong to the pad: it must take the PIN and
  // Enter, and the description must stay as it was.
  await page.keyboard.type(`${backend.users.owner.pin}\n`);
  await expect(pinPad.root).toBeHidden();
  await expect(description).toHaveValue('Till 2\nhums');
});

test('feedback has the kind that was chosen, wherever that was', async ({ page, backend, signIn, shell }) => {
  // Shared by the three submissions, so that one filter finds exactly these rows.
  const Description = crypto.randomUUID();
  const send = async (title: string) => {
    await expect(heading(page, title)).toBeVisible();
    await fill(page, { Comment: Description });
    // Focus alone must not count as a rating, so the prompt shows and sending stays disabled. The
    // arrow key then moves from 3 stars to 4, which is the Rating expected in the stored rows.
    await page.getByRole('radio', { name: '3 stars' }).focus();
    await expect(page.getByText('Please rate us!')).toBeVisible();
    await expect(button(page, 'Send feedback')).toBeDisabled();
    await page.keyboard.press('ArrowRight');
    await button(page, 'Send feedback').click();
    await expect(page.getByRole('heading', { name: 'Your feedback has been sent' })).toBeVisible();
  };

  await page.goto('/help/send-feedback/Dislike');
  await fill(page, visitor());
  await send('What do you dislike about Vendaro?');

  await signIn();
  await button(page, 'Send us a feedback').click();
  await page.getByRole('menuitem', { name: 'I like something' }).click();
  await send('What do you like about Vendaro?');
  await shell.answer('Close');

  await openHelp(page, 'Welcome');
  await button(page, 'Send feedback').click();
  await page.getByRole('menuitem', { name: 'I have a suggestion' }).click();
  await send('Tell us your suggestions for improving Vendaro');

  const stored = (await backend.supportMessages('Feedbacks')).filter((row) => row['Description'] === Description);
  // Array order counts: the rows must come back in the order in which they were sent, from the
  // address, the feedback menu and the help panel.
  expect(stored).toMatchObject(
    ['Dislike', 'Like', 'Suggestion'].map((FeedbackType) => ({
      FeedbackType,
      Rating: 4,
      Platform: 'Web',
      Browser: 'Chrome',
    })),
  );
});

test('the videos open at start-up until that is turned off', async ({ page, backend, signIn }) => {
  await signIn();
  await openHelp(page, 'Training videos');
  await expect(page.locator('video-card')).toHaveCount(3);
  await page.getByRole('switch', { name: 'Display this page at startup' }).click();
  await expect.poll(() => sessionValue(page, LocalKey.TutorialAtStartup)).toBe(true);

  // The list of videos is cut off in the middle of its JSON. After the reload the panel must still
  // open by itself, because the switch is on, and show the notice instead of cards.
  await backend.fail({ path: 'pages/getpage/training-videos', status: 200, body: { Copy: '[{' } });
  await page.reload();
  await expect(heading(page, 'More videos are coming soon...')).toBeVisible();
  await expect(page.locator('video-card')).toHaveCount(0);
  await panelOf(page).getByRole('button', { name: 'Close' }).click();
  await button(page, 'Do not show').click();
  await expect.poll(() => sessionValue(page, LocalKey.TutorialAtStartup)).toBe(false);
});

test('after an update, "What\'s new" shows the changelog', async ({ page, signIn, shell }) => {
  await signIn();
  // Makes the session look as if an older version ran last. The reload is needed for the app to
  // compare versions at its start.
  await setSessionValue(page, LocalKey.LastSoftwareVersion, '0.0.1');
  await page.reload();
  await shell.answer("What's new");
  await expect(panelOf(page).getByRole('heading', { name: 'Changelog' })).toBeVisible();
});
