/*
 * Signs in, sells and saves a request template with secrets known to the test, and has the
 * device's log mailed after each stretch of work. The mails gather in the back-end's outbox and
 * are searched together at the end, both for the secrets that the test typed or set and for those
 * that the back-end and the session hold.
 */
import { LocalKey } from '@core/databases/local-key';
import { ringUp } from '../counter/checkout/sales';
import { expect, test } from '../office/templates/fixtures';
import { changeStoreUser, sessionValue } from '../session';

const PIN = '73915284';
const WRONG_PASSWORD = 'mistyped-password';
const API_KEY = 'courier-api-key';
/** What the demo's terminals are set up with. */
const TERMINAL_KEY = 'DEMO-1';

test.use({ company: { cardMethods: true } });

test('the mailed log holds no password, PIN, token or key', async ({
  page,
  backend,
  startPage,
  pinPad,
  shell,
  till,
  settings,
}) => {
  test.slow();
  await changeStoreUser(backend, 'owner', { Pin: PIN });
  await backend.patch('Stores', backend.storeId, { DebugMode: true });
  await backend.patch('HttpRequestTemplates', 'Book a courier', {
    RequestHeaders: JSON.stringify([{ Key: 'X-Api-Key', Value: API_KEY }]),
  });
  const mailedLogs = async () => (await backend.outbox()).emails.map(({ Copy }) => String(Copy));

  // The log keeps only its latest lines, so each stretch of work is mailed by an error of its own.
  const mailTheLog = async () => {
    // Counted before the error is raised, so that the poll waits for this error's mail and is not
    // content with an earlier one.
    const before = (await mailedLogs()).length;
    await page.evaluate(() => dispatchEvent(new ErrorEvent('error', { error: new Error('Boom'), cancelable: true })));
    await expect.poll(async () => (await mailedLogs()).length).toBeGreaterThan(before);
  };

  await page.goto('/app/start');
  await startPage.logIn({ userName: backend.userName, password: WRONG_PASSWORD });
  await expect(shell.toast('The user name or password is incorrect.')).toBeVisible();
  await startPage.enterPassword(backend.password);
  await shell.answer('No');
  await expect(pinPad.root.getByRole('heading', { name: 'Quay Street' })).toBeVisible();
  await mailTheLog();
  await pinPad.enter(PIN);
  await shell.waitUntilOpen();
  await mailTheLog();

  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.by('Pay terminal');
  await till.summary.finish();
  await mailTheLog();

  await shell.visit('settings/apitemplates');
  await settings.expectOpen('Book a courier');
  await settings.save();
  await mailTheLog();

  const log = (await mailedLogs()).join('\n');
  const pinHashes = (await backend.records<{ Pin: string }>('StoreUsers')).map(({ Pin }) => Pin);
  // A JWT is header.payload.signature, so index 2 is the signature, without which the other two
  // parts prove nothing.
  const tokenSignature = String(await sessionValue(page, LocalKey.Jwt)).split('.')[2];
  // Shows that the log did arrive: in an empty text no secret would be found either.
  expect(log).toContain('Checking login status');
  for (const secret of [backend.password, WRONG_PASSWORD, PIN, ...pinHashes, tokenSignature, API_KEY, TERMINAL_KEY]) {
    // Each piece is one log entry, so a failure prints the entries that hold the secret and not
    // the whole log.
    const lines = log.split('Log message').filter((line) => line.includes(secret));
    expect.soft(lines, `lines with ${secret}`).toEqual([]);
  }
});
