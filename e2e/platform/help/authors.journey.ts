/*
 * Follows a help page from writing to deletion, and checks who may reach the page editor. The
 * author saves through the editor, a visitor in a separate browser context finds the result by
 * search, and the author then deletes it. The second journey tries the same area signed out and as
 * a manager, by address and by a direct call.
 */
import { expect, test } from '../../fixtures';
import { expectPresentable } from '../../screen-checks';

test.use({ company: { author: true } });

test('an author writes a page that a visitor finds, and deletes it', async ({
  page,
  browser,
  server,
  backend,
  startPage,
  pinPad,
  shell,
}) => {
  // Serves as permalink, as part of the title and as search term, so the visitor's search can
  // match this page alone.
  const word = crypto.randomUUID();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  // Counts the successful calls before the click and waits for one more, because earlier saves
  // stay in the list.
  const save = async () => {
    const saves = async () => (await backend.calls('Pages/1')).filter(({ outcome }) => outcome === 200).length;
    const before = await saves();
    await button('Save').click();
    await expect.poll(saves).toBe(before + 1);
  };
  await page.goto('/');
  await startPage.logIn(backend);
  await shell.answer('No');
  await pinPad.enter(backend.users.owner.pin);
  await button('Admin').click();
  await page.getByRole('menuitem', { name: 'View all pages' }).click();
  await expect(page.getByText('Tips and tricks')).toBeVisible();
  await expectPresentable(page, 'pages');

  await button('Add page').click();
  const formatted = page.frameLocator('html-editor iframe').locator('body');
  await expect(formatted).toHaveText('Page copy...');
  await formatted.fill('Cold water first.');
  await page.getByRole('textbox', { name: 'Title' }).fill(`Stains ${word}`);
  await page.getByRole('textbox', { name: 'Permalink' }).fill('');
  // Clicked directly and not through save, which would wait for a call that an empty permalink
  // must prevent.
  await button('Save').click();
  await expect(page.getByText('A page needs a permalink')).toBeVisible();
  expect(await backend.calls('Pages/1')).toEqual([]);
  await page.getByRole('textbox', { name: 'Permalink' }).fill(word);
  await save();

  await page.getByRole('radio', { name: 'Text' }).click();
  const markup = page.getByRole('textbox', { name: 'Page copy' });
  await expect(markup).toHaveValue(/Cold water first\./);
  // Three ways to run script: an element, an error handler and a link. Each would set the title to
  // 'ran', so the title shows whether one of them ran.
  const hostile = `<script>document.title = 'ran'</script><img alt="" src="x:" onerror="document.title = 'ran'">
    <a href="javascript:void(document.title = 'ran')">Press</a>`;
  await markup.fill((await markup.inputValue()) + hostile);
  await save();
  await expectPresentable(page, 'pages/edit');

  // A page from browser.newPage has its own context, so the visitor does not share the author's
  // session.
  const visitor = await browser.newPage({ serviceWorkers: 'block' });
  await visitor.goto(`${server.url}/help`);
  await visitor.getByRole('combobox', { name: 'Search help' }).fill(word);
  await visitor.getByRole('option').click();
  await expect(visitor.getByText('Cold water first.')).toBeVisible();
  // The link is pressed before the title is checked, so that its script would have had its chance.
  await visitor.getByText('Press', { exact: true }).click();
  await expect(visitor).toHaveTitle(`Stains ${word}`);
  await visitor.close();

  await button('Back').click();
  const remove = async (answer: string) => {
    await button(`Delete Stains ${word}`).click();
    await shell.answer(answer);
    await expect(page.getByRole('dialog')).toHaveCount(0);
  };
  await remove('Cancel');
  // The refusal is a false body in a 200 reply, so the page has to read the body to notice it. It
  // happens once, and the next delete succeeds.
  await backend.fail({ path: 'Pages', method: 'DELETE', status: 200, body: false, times: 1 });
  await remove('Yes, delete page');
  await expect(shell.toast('The page could not be deleted.')).toBeVisible();
  await remove('Yes, delete page');
  await expect(page.getByText(`Stains ${word}`)).toHaveCount(0);
});

test('anybody else is sent away from the pages, and is refused their calls', async ({ page, backend, signIn }) => {
  await page.goto('/pages');
  await expect(page).toHaveURL(/\/app\/start/);

  await signIn({ as: 'manager' });
  await expect(page.getByRole('button', { name: 'Admin' })).toHaveCount(0);
  await page.goto('/pages/faq/edit');
  await expect(page).toHaveURL(/\/app\/(start|pin)/);
  // Calls the backend past the screens: hiding the Admin button is not enough, the call itself
  // must be answered with an Error.
  const asStaff = await page.request.post('/proxy/route', {
    headers: { authorization: `Bearer ${await backend.token()}` },
    data: { method: 'GET', url: '/pages' },
  });
  expect(await asStaff.json()).toHaveProperty('Error');
});
