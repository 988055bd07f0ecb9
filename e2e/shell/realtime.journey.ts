/*
 * Publishes messages from the test back-end and checks what they may change on screen and in the
 * browser's local rows. The first journey runs two sessions in a row: counts, a price, text
 * replies and a remote log-out in one, a version request in the other. It waits for the realtime
 * response before it publishes, since a page that is not yet listening could miss the message. The
 * second journey follows the live chat from the menu to the user's stored preferences.
 */
import { expect, test } from '../fixtures';
import { localRows } from '../local-rows';

test('the shell obeys what the back-end writes, but not what was left standing', async ({
  page,
  backend,
  signIn,
  shell,
  startPage,
  pinPad,
}) => {
  // With this request held back, the 2 expected below can only come from the published message.
  // Its late answer must not replace that 2, which is checked again further down.
  await backend.hold({ path: 'QueuedServiceRequests/GetTotalRequests' });
  // Armed before the sign-in, because a response that arrives before the wait begins is not seen.
  const listening = page.waitForResponse(/api\/realtime/);
  await signIn();
  await listening;
  const { storeId } = backend;
  const queue = shell.menuEntry('Service Queue');
  await backend.publish('updateQueue', { storeId, count: 2 });
  await expect(queue).toHaveText(/Service Queue.*2/);
  await backend.release();

  await expect(page.getByRole('button', { name: /^Shirt .*6\.50/ })).toBeVisible();
  await backend.call('PUT', 'Items/1', { ...(await backend.record('Items', 'Shirt')), RetailPrice: 7.25 });
  await expect(page.getByRole('button', { name: /^Shirt .*7\.25/ })).toBeVisible();

  const reply = { storeId, contactName: 'Alice', message: '<b>On my way</b>', queuedTextMessageId: 'reply-1' };
  // Of these four messages one may count: this reply names another store, the next payload is
  // broken JSON, and reply-1 is sent twice. Hence the single notification below.
  await backend.publish('textReply', { ...reply, storeId: 'another store', queuedTextMessageId: 'reply-2' });
  await backend.publish('updateContact', '{"unreadable');
  await backend.publish('textReply', reply);
  await backend.publish('textReply', reply);
  // A write sent after the broken message shows that the page still listens once it arrives in the
  // local rows.
  await backend.patch('Contacts', 'Alice Morgan', { Notes: 'No starch' });
  await expect
    .poll(() => localRows(page, backend.companyId, 'Contacts'))
    .toContainEqual(expect.objectContaining({ DisplayName: 'Alice Morgan', Notes: 'No starch' }));
  await expect(page.getByRole('button', { name: 'Notifications: 1' })).toBeVisible();
  await expect(queue, 'though it was counted before').toHaveText(/Service Queue.*2/);

  await backend.publish('logout');
  await expect(startPage.nameField).toBeVisible();

  const listeningAgain = page.waitForResponse(/api\/realtime/);
  await startPage.logIn(backend);
  await pinPad.enter(backend.users.owner.pin);
  await listeningAgain;
  await backend.publish('checkVersion');
  await expect
    .poll(async () => (await backend.outbox()).emails.map((mail) => mail['Subject']))
    .toEqual(['Log out message received', 'Vendaro version info']);
  await shell.waitUntilOpen();
  await expect(page.getByRole('button', { name: /^Notifications/ }), "the last session's replies").toBeHidden();
});

test('the live chat offers the staff when the back-end does', async ({ page, backend, signIn, shell }) => {
  await backend.add('SupportAgents', { status: 'online' });
  await signIn({ at: 'tools/menu' });
  await shell.toolbar.getByRole('button', { name: 'Help' }).click();
  await page.getByRole('menuitemcheckbox', { name: 'Live chat' }).click();
  const button = page.getByRole('button', { name: 'Live Chat', exact: true });
  await expect(button).toBeVisible();

  // The size is null when no fixed viewport is set, hence the condition before it is restored.
  const desk = page.viewportSize();
  await page.setViewportSize({ width: 375, height: 740 });
  // At the bottom of the menu, where the chat's button stands.
  await shell.open('Settings');
  await expect(page).toHaveURL('/app/settings/menu');
  if (desk) await page.setViewportSize(desk);
  await button.click();

  const chat = page.getByRole('dialog', { name: 'Live chat' });
  await chat.getByRole('radio', { name: 'In-person chat' }).click();
  await expect(chat).toContainText('We are online');
  await chat.getByRole('button', { name: 'Close' }).click();
  await button.click();
  await expect(chat.getByTitle('AI chat')).toBeVisible();

  // The preferences are one JSON text, so the checks look for a fragment of it, and poll because a
  // click does not wait for the save.
  const preferences = async () => (await backend.record('Users', backend.users.owner.userId))['PreferencesJson'];
  await expect.poll(preferences).toContain('"showLiveChatAtStartup":true');
  await page.getByRole('button', { name: 'Remove live chat' }).click();
  await page.getByRole('button', { name: 'Do not show at start up' }).click();
  await expect.poll(preferences).toContain('"showLiveChatAtStartup":false');
});
