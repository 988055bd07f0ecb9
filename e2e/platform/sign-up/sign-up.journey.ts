/*
 * Takes new owners through the sign-up: asking for an account, confirming a mailed code, filling
 * in the company and landing in the store wizard. The first test goes on to a sale and a log-in on
 * a second device; the others enter by the start page, by an address in the link, by double taps
 * or with an account that was left unfinished. Codes, passwords and links are read from the
 * service's mails, and the recorded calls show what was sent and how often.
 */
import { expect } from '../../fixtures';
import { buttonIn, nextStep } from '../../office/imports/fixtures';
import { Shell } from '../../pages/shell';
import { StartPage } from '../../pages/start-page';
import { expectPresentable } from '../../screen-checks';
import { endOfLastMail, test, watchLog } from './fixtures';

// The set-up takes the time zone from the browser. Fixing it here gives the "Eastern Time" text
// and the TimeZone field something definite to match.
test.use({ timezoneId: 'America/New_York' });

test('an owner signs up, sets the store up and makes a first sale @main', async ({
  page,
  browser,
  baseURL,
  backend,
  signUp,
  email,
  shell,
  till,
}) => {
  test.slow();
  // This look-up gets no answer, so the sign-up has to work without it.
  await page.route('**/api/visitor/json', (lookUp) => lookUp.abort());
  await page.goto('/app/login');
  await signUp.button('Sign up for free').click();
  await signUp.register(email);
  await expect(page.getByText(`We have sent your activation code to "${email}".`)).toBeVisible();
  expect(await backend.calls('jwt/CreateUser')).toMatchObject([
    { body: { Email: email, BaseUrl: baseURL, ResellerId: expect.any(String) } },
  ]);
  await expectPresentable(page, 'the activation');
  await signUp.activate('000000');
  await expect(shell.toast('Incorrect code. Please try again.')).toBeVisible();
  await signUp.activate(await backend.lastCode(email));

  await signUp.fillInCompany();
  await expect(page).toHaveURL('/signup/companysetup');
  await expect(page.getByRole('link', { name: 'privacy policy' })).toHaveAttribute('href', /\/help\/privacy-policy$/);
  await expect(signUp.button('Get Started!')).toBeDisabled();
  await expect(page.getByText("Your store's clock will show Eastern Time.")).toBeVisible();
  await page.getByRole('checkbox').check();
  await expectPresentable(page, 'the company set-up');
  await signUp.button('Get Started!').click();
  await shell.answer('No');
  await expect(page).toHaveURL('/app/wizard');
  const [{ body }] = await backend.calls('jwt/setupNewCompany');
  // The owner has not chosen a password on this way in; the one for later log-ins comes by mail.
  expect(body).not.toHaveProperty('Password');
  expect(body).toHaveProperty('TimeZone', 'America/New_York');
  // Data is JSON written as a string inside the body, so it is matched as text and the order of
  // its fields counts.
  expect((body as { Data: string }).Data).toMatch(
    /^{"UserId":"[\w-]{36}","FullName":"Ann Lee","CompanyName":"Pins & Needles","MobileCell":"412 345 678","CountryCode":"61","UrlId":"[\w-]{36}"}$/,
  );

  await expect(page.getByLabel('Store name')).toHaveValue('Pins & Needles');
  await page.getByLabel('Address line 1').fill('1 High Street');
  await nextStep(page);
  await buttonIn(page.getByRole('group', { name: 'Tailor' }), 'Select').click();
  await buttonIn(page, 'Tax added to my prices').click();
  await page.getByLabel('Tax rate (%)').fill('10');
  await nextStep(page);
  await buttonIn(page, 'Finalize Store Setup').click();
  await till.grid.pick('Hem trousers');
  await till.cart.pay();
  // The wait starts before the payment, and is awaited after it, because a reply that came in
  // earlier would be missed. The proxied requests are told apart by the start of their body.
  const saved = page.waitForResponse((reply) => !!reply.request().postData()?.startsWith('{"url":"/Transactions",'));
  await till.pay.cash();
  // The tax is added on top: 24.2 is 22 plus 10 per cent. A numeric Id shows that the service has
  // stored the sale.
  expect(await (await saved).json()).toMatchObject({ Id: expect.any(Number), Payments: [{ Amount: 24.2 }] });

  // A page opened from the browser has its own storage, so it shares no session with the first
  // one, like a second device. The test opened it and has to close it.
  const otherDevice = await browser.newPage({ baseURL });
  await otherDevice.goto('/');
  await new StartPage(otherDevice).logIn({ userName: email, password: await endOfLastMail(backend, email) });
  await expect(new Shell(otherDevice).toolbar).toContainText('Ann Lee');
  await otherDevice.close();
});

test("the start page's own sign-up reaches the form, whose link serves once", async ({
  page,
  backend,
  signUp,
  email,
  startPage,
  shell,
}) => {
  // Has to run before the first page load, or the early log lines would be lost.
  const log = await watchLog(page);
  await page.goto('/');
  await startPage.enterName(email);
  await shell.answer('Yes, create a new account');
  await expect(page.getByText('We have sent your verification code')).toBeVisible();
  await page.getByLabel('Verification code').fill(await backend.lastCode(email));
  await signUp.button('Create my account').click();
  await signUp.fillInCompany();
  await page.getByRole('checkbox').check();

  // The service sets the company up but its first answer is lost. The exact list of mails below
  // proves that trying again didn't send the login details twice.
  await backend.dropReply({ path: 'jwt/setupNewCompany', times: 1 });
  await signUp.button('Get Started!').click();
  await expect(shell.toast('Your login details have been sent to your email.')).toBeVisible();
  const subjects = (await backend.serviceMails(email)).map(({ Subject }) => Subject);
  expect(subjects).toEqual(['Your verification code', 'Your login details']);

  await page.reload();
  await expect(signUp.heading('Sign up for free')).toBeVisible();
  // The recorded query has the form "urlId=...", and cutting off the prefix leaves the id of the
  // link that has now been used.
  const [{ query }] = await backend.calls('Urls');
  const used = query.replace('urlId=', '');
  expect(log.join()).toContain('/signup/companysetup/***');
  // The log may name the page but not the id of its link, nor the data that belongs to it.
  for (const secret of [used, 'BaseUrl']) expect(log.join()).not.toContain(secret);
  const expired = await backend.add<{ UrlId: string }>('Urls', { UrlAddress: '/signup', ExpiryDate: '2020-01-01' });
  // A used link and one whose date has passed must end on the same page.
  for (const urlId of [used, expired.UrlId]) {
    await page.goto(`/url/${urlId}`);
    await expect(signUp.heading('Sorry, this page is expired.')).toBeVisible();
  }
});

test('an address in the link is sent by itself, unless it is malformed', async ({
  page,
  backend,
  signUp,
  email,
  shell,
}) => {
  // This address has no domain ending, so the form opens empty, with the cursor in the field, and
  // sends nothing.
  await page.goto('/signup?email=ann@shop');
  await expect(page.getByLabel('Email')).toBeFocused();
  await expect(page.getByLabel('Email')).toHaveValue('');
  await signUp.register(backend.userName);
  await expect(shell.toast(`Email address "${backend.userName}" is already registered.`)).toBeVisible();
  // The one call comes from the registration just above, which shows that opening the malformed
  // link sent none.
  expect(await backend.calls('jwt/CreateUser')).toHaveLength(1);

  // The test address contains a plus sign, which would be read as a space if it weren't escaped.
  await page.goto(`/signup?email=${encodeURIComponent(email)}`);
  await expect(signUp.heading('Activate your account')).toBeVisible();
  // Goes back and asks for another code without typing the address again. The code is read
  // afterwards, so that it is the latest one.
  await signUp.button('Click here').click();
  await signUp.button('Create my account').click();
  await expect(signUp.heading('Activate your account')).toBeVisible();
  await signUp.activate(await backend.lastCode(email));
  await expect(signUp.heading('Finalize your setup')).toBeVisible();

  // The first address ends in something that decodes to "{broken", which is not valid JSON; the
  // second lacks its further parts. Both must lead to the start of the sign-up.
  for (const address of ['user/link/%7Bbroken', 'user']) {
    await page.goto(`/signup/companysetup/${address}`);
    await expect(page).toHaveURL('/signup/createuser');
  }
});

test('a double tap mails one code and sets up once', async ({ page, backend, signUp, email, shell }) => {
  await page.goto('/signup');
  await page.getByLabel('Email').fill(email);
  // The second click comes before the first request can be expected to finish, so the form itself
  // must ignore it. The counts at the end prove this for both buttons.
  await signUp.button('Create my account').dblclick();
  await expect(signUp.heading('Activate your account')).toBeVisible();
  await signUp.activate(await backend.lastCode(email));
  await signUp.fillInCompany();
  await page.getByRole('checkbox').check();
  await signUp.button('Get Started!').dblclick();
  await shell.answer('No');
  await expect(page).toHaveURL('/app/wizard');
  for (const path of ['jwt/CreateUser', 'jwt/setupNewCompany']) expect(await backend.calls(path), path).toHaveLength(1);
});

test('a log-in that is not set up returns to the form', async ({ page, backend, signUp, email, startPage }) => {
  // Creates the account by calling the service directly and stops before the company set-up. The
  // order matters: the mail gives both the link id and the code that the next call needs.
  const { urlId } = await backend.call<{ urlId: string }>('POST', 'jwt/SendVerificationEmail', { Email: email });
  const code = await backend.lastCode(email);
  await backend.call('POST', `jwt/CreateUser?urlId=${urlId}&verificationCode=${code}`, { Password: 'chosen-123' });
  await page.goto('/');
  await startPage.logIn({ userName: email, password: 'chosen-123' });
  // The log-in itself succeeds, but with no company behind it the user has to finish the form
  // first.
  await expect(signUp.heading('Finalize your setup')).toBeVisible();
});

test.describe('with no store in its token', () => {
  test.use({ company: { stores: 2 } });

  test('an account without a store list is led to the sign-up', async ({ page, backend, signUp, startPage }) => {
    // A successful reply with no list in it must be treated as an account without stores, not as
    // an error.
    await backend.fail({ path: 'Stores/GetStoresList', status: 200, body: null });
    await page.goto('/');
    await startPage.logIn(backend);
    await expect(signUp.heading('Sign up for free')).toBeVisible();
  });
});
