/*
 * Drives sign-up and password reset over HTTP against a test backend, reading codes and links from
 * the mails that it sent. Each test calls visit for a company, a client without a token and a new
 * address, then goes through the steps with the helpers it returns. The first group covers codes,
 * set-up links and restarted sign-ups, the second how reset links are used up, expire and are
 * addressed. Tests of expiry move the clock forward and do not wait.
 */
import { randomUUID } from 'node:crypto';
import { decodeJwt } from 'jose';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { HOUSE_RESELLER_ID } from '../resellers/brands';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();

// wait replaces the clock, which would otherwise stay moved for the next test.
afterEach(() => void vi.useRealTimers());
/**
 * Only Date is faked, so the timers that requests may rely on keep running.
 */
const wait = (minutes: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });

/**
 * The random part of the address keeps one test's mails and log-ins apart from another's.
 */
async function visit() {
  const { company } = await backend.open();
  const client = clientOf(backend.url);
  const Email = `ann+${randomUUID().slice(0, 8)}@shop.example`;
  // Data is JSON inside JSON, as the routes expect. SendCode and the company set-up share this
  // body, and SendCode drops the fields that it does not know.
  const request = (UrlId: string) => ({
    TimeZone: 'Australia/Sydney',
    Data: JSON.stringify({ FullName: 'Ann Lee', CompanyName: 'Pins', MobileCell: '412 345', CountryCode: '61', UrlId }),
  });
  const visitor = {
    company,
    client,
    Email,
    // Without a Password among the fields this asks for a mailed code. With a refusal the result
    // is undefined.
    ask: async (fields = {}) => (await client.post<{ urlId: string }>('jwt/CreateUser', { Email, ...fields })).urlId,
    // Uses the last code mailed to the address unless the test passes its own, such as a wrong
    // one.
    confirm: async (urlId: string, code?: string) =>
      client.get(`jwt/confirmCode?urlId=${urlId}&confirmationCode=${code ?? (await company.lastCode(Email))}`),
    text: (urlId: string) => client.post('jwt/SendCode', request(urlId)),
    setUp: (urlId: string) => client.post<{ password: string }>('jwt/setupNewCompany', request(urlId)),
    logIn: (Password: string, UserName = Email) =>
      client.post<{ access_token: string }>('jwt/login', { UserName, Password }),
    // Asks for a reset by id and reads the link from the newest mail to the given address, which
    // differs from id when the log-in name is not the user's address.
    async resetLink(this: void, id = Email, baseUrl = 'http://localhost:4200', to = id) {
      await client.get(`jwt/SendResetPasswodEmail?${new URLSearchParams({ id, baseUrl })}`);
      // Takes the last run of characters without a space, so the link has to end the mail.
      const link = /\S+$/.exec((await company.serviceMails(to)).at(-1)?.Copy ?? '')?.[0] ?? '';
      // The path ends in the link's id and then the user's.
      const [urlId, userId] = link.split('/').slice(-2);
      const use = (newPassword: string, changes = {}) =>
        client.get(`jwt/ResetPasswordExt?${new URLSearchParams({ userId, urlId, newPassword, ...changes })}`);
      return { link, use };
    },
  };
  return visitor;
}

const REFUSED = { error: expect.any(String) as string };

describe('signing up', () => {
  it('opens nothing until the mailed code has come back, and then makes one company', async () => {
    const { company, client, Email, ask, confirm, text, setUp, logIn } = await visit();
    const urlId = await ask({ ResellerId: randomUUID(), Data: 'left out' });
    // The id alone, before the code is back, finds no link, sets up no company and sends no text.
    expect([await client.get(`Urls?urlId=${urlId}`), await setUp(urlId), await text(urlId)]).toEqual([
      null,
      REFUSED,
      false,
    ]);

    // The second confirmation succeeds too, but must not open a second log-in.
    expect([await confirm(urlId), await confirm(urlId)]).toEqual([true, true]);
    const link = await client.get<{ UrlAddress: string; Payload: string }>(`Urls?urlId=${urlId}`);
    // The visitor schema drops unknown fields, so Data never reaches the stored payload.
    expect(link.Payload).not.toContain('left out');
    const { password } = await setUp(urlId);
    // The link is closed by now, yet the answer has to say that the company exists, not that the
    // link expired.
    expect(await setUp(urlId)).toEqual({ error: expect.stringContaining('sent to your email') as string });
    expect(await client.get(`Urls?urlId=${urlId}`)).toMatchObject({ Enabled: false });
    // The made-up password is mailed exactly once, although the set-up was submitted twice.
    expect((await company.serviceMails(Email)).filter(({ Copy }) => Copy.includes(password))).toHaveLength(1);

    const token = (await logIn(password)).access_token;
    expect(link.UrlAddress).toBe(`/signup/companysetup/${String(decodeJwt(token)['UserId'])}`);
    // The request named a random reseller, so the house reseller here shows that a stranger cannot
    // choose one. The culture follows from dialling code 61, the time zone from the visitor's
    // zone.
    expect(await clientOf(backend.url, token).get('Stores')).toMatchObject({
      Company: { Name: 'Pins', ResellerId: HOUSE_RESELLER_ID, Stores: [{}], Roles: [{}, {}, {}] },
      Store: {
        Name: 'Pins',
        TimeZoneId: 'AUS Eastern Standard Time',
        Culture: 'en-AU',
        Registers: [],
        StoreUsers: [{ Pin: '', Role: { Name: 'Owner' }, User: { DisplayName: 'Ann Lee' } }],
      },
    });
    expect(await client.post('jwt/CreateUser', { Email })).toMatchObject([{ Code: 'DuplicateUserName' }]);
  });

  // The rows sit on either side of both limits: the fifth wrong guess blocks even the right code,
  // and a code lives for 30 minutes.
  it.each([
    { guesses: 4, minutes: 29, isTaken: true },
    { guesses: 5, minutes: 0, isTaken: false },
    { guesses: 0, minutes: 31, isTaken: false },
  ])('takes the code after $guesses guesses and $minutes minutes: $isTaken', async ({ guesses, minutes, isTaken }) => {
    const { company, client, Email, confirm } = await visit();
    const { urlId } = await client.post<{ urlId: string }>('jwt/SendVerificationEmail', { Email });
    // Codes have six digits, so "0" is wrong each time.
    for (let guess = 0; guess < guesses; guess++) await confirm(urlId, '0');
    wait(minutes);
    const reply = await client.post(
      `jwt/CreateUser?urlId=${urlId}&verificationCode=${await company.lastCode(Email)}`,
      {},
    );
    expect(reply).toMatchObject(isTaken ? { urlId } : REFUSED);
  });

  it('lets an unfinished address start again, which takes effect only with the new code', async () => {
    const { client, Email, ask, confirm, setUp } = await visit();
    const first = await ask();
    await confirm(first);
    // Null means free: the log-in is open but has neither a company nor a password.
    expect(await client.get(`jwt?userName=${encodeURIComponent(Email)}`)).toBeNull();

    const second = await ask();
    // Asking again leaves the first link open. Only the second confirmation claims the name and
    // closes it.
    expect(await client.get(`Urls?urlId=${first}`)).toMatchObject({ Enabled: true });
    await confirm(second);
    expect([await setUp(first), await setUp(second)]).toMatchObject([REFUSED, { result: true }]);
  });

  it('gives a stranger no log-in for a password alone', async () => {
    const { client, Email, logIn } = await visit();
    // Neither a code nor a reseller stands behind this password, so no log-in may come of it.
    expect(await client.post('jwt/CreateUser', { Email, Password: 'chosen-123' })).toEqual(REFUSED);
    expect(await logIn('chosen-123')).toEqual({ error: 'InvalidUser' });
  });

  it('renews an expired link for a log-in that is not set up', async () => {
    const { ask, confirm, setUp, logIn, resetLink } = await visit();
    const urlId = await ask();
    await confirm(urlId);
    // The reset gives the unfinished log-in a password, which it needs to log in below.
    await (await resetLink()).use('chosen-123');
    // Eight days are one more than a set-up link lasts.
    wait(8 * 24 * 60);
    expect(await setUp(urlId)).toEqual(REFUSED);
    // Logging in without a company names the same link and renews it, so the set-up refused just
    // before now succeeds.
    expect(await logIn('chosen-123')).toEqual({ error: 'NotSetup', url: { UrlId: urlId } });
    expect(await setUp(urlId)).toMatchObject({ result: true });
  });
});

describe('a reset link', () => {
  const DEAD = [{ Code: 'InvalidToken' }];

  it('serves its own user once, under the password rule, and ends the links before it', async () => {
    const { company, logIn, resetLink } = await visit();
    // Both links exist before either is used, so the earlier one can be seen to end with the
    // later.
    const [earlier, { use }] = [await resetLink(company.userName), await resetLink(company.userName)];
    // Neither another user's id nor a weak password uses up the link, which still works below.
    expect(await use('chosen-123', { userId: company.users.manager.userId })).toMatchObject(DEAD);
    expect(await use('lettersonly')).toMatchObject([{ Code: 'PasswordTooWeak' }]);

    // Repeating the same request gets the same kind of answer, while a different password on the
    // used link is refused.
    for (const reply of [await use('chosen-123'), await use('chosen-123')]) expect(reply).toHaveProperty('message');
    expect([await use('another-123'), await earlier.use('another-123')]).toMatchObject([DEAD, DEAD]);
    expect(await logIn('chosen-123', company.userName)).toHaveProperty('access_token');
  });

  it('expires, and never leads to another site', async () => {
    const { company, resetLink } = await visit();
    // Everything before the @ is user information in a URL, so the host is the part after it. The
    // link must begin with the backend's own address instead.
    const { link, use } = await resetLink(company.userName, 'http://localhost:1@thief.example');
    expect(link).toMatch(`${backend.url}/lostpassword/resetpassword/`);
    wait(61);
    expect(await use('chosen-123')).toMatchObject(DEAD);
  });

  it('goes to the address that a user has now, whatever the log-in name says', async () => {
    const { company, client, Email, logIn, resetLink } = await visit();
    const UserName = `ann${randomUUID().slice(0, 8)}`;
    await company.call('POST', 'Jwt', { UserName, Password: 'first-123', Email });
    // Asked for by address, because this log-in name is not one.
    await (await resetLink(Email)).use('chosen-123');
    expect(await logIn('chosen-123', UserName)).toEqual({ access_token: expect.any(String) as string });

    const moved = `new-${Email}`;
    await company.patch('Users', 'Olivia Hart', { Email: moved });
    // Asked for by the old log-in name, but the mail is looked for at the new address.
    await (await resetLink(company.userName, undefined, moved)).use('chosen-456');
    expect(await logIn('chosen-456', company.userName)).toHaveProperty('access_token');
    expect(await company.serviceMails(company.userName)).toEqual([]);
    expect(await client.get('jwt/SendResetPasswodEmail?id=nobody')).toEqual(REFUSED);

    // Who is somebody's customer too gets a link for each log-in.
    const customer = { ContactId: randomUUID(), Email: moved, StoreId: company.storeId, DisplayName: 'Olivia' };
    await client.post('CustomerApp/CreateCustomerAppUser?password=a-secret-1', customer);
    // Counts the mails so far, so that only those of the next request are compared.
    const earlier = (await company.serviceMails(moved)).length;
    await resetLink(moved);
    expect((await company.serviceMails(moved)).slice(earlier).map(({ Copy }) => Copy)).toEqual([
      expect.stringContaining(`for ${moved}`),
      expect.stringContaining(`for ${company.userName}`),
    ]);
  });
});
