/*
 * Drives the customer app's routes through a test backend and checks both the replies and what the
 * company has stored afterwards. `open` gives a test its own company, clients for a stranger and
 * two customers, and builders for valid bookings. A test then sends such a booking, or a changed
 * copy, and compares the reply with the stored sales, charges or messages. The expected totals
 * rest on the prices that `open` puts on its lines, and the times on `at`, which counts from a
 * Tuesday that lies ahead.
 */
import { randomUUID } from 'node:crypto';
import { ActionType } from '@model/templates/action-type';
import dayjs from 'dayjs';
import { decodeJwt } from 'jose';
import { describe, expect, it } from 'vitest';
import { ROUTES } from '../routes';
import type { Row } from '../testing/controls-client';
import type { OrderState } from '../testing/controls-types';
import { clientOf, useBackend } from '../testing/test-backend';
import { handOnLogIns } from './customer-accounts';
import { atVendor } from '../vendor/vendor-store';

const backend = useBackend();

/**
 * Must equal the message of `TIME_TAKEN` in the refusals model, which the planning of bookings
 * throws. A new wording there has to be repeated here.
 */
const TIME_TAKEN = { Error: 'That time is no longer available.' };
/**
 * Matches a refusal for whatever reason, so a test that uses it should differ from a valid booking
 * in one thing only. With `toEqual` it also fails when the reply carries a further field such as
 * `StartAnew`.
 */
const REFUSED = { Error: expect.any(String) as string };
const START_ANEW = { Error: expect.stringContaining('refunded') as string, StartAnew: true };
const CARD = { number: '4242424242424242', month: 3, year: 2031 };
/**
 * The address schema requires both coordinates. This place lies in the area that the test store's
 * drivers cover, while the next one does not and serves as the address to be refused.
 */
const GLEBE = JSON.stringify({ CitySuburb: 'Glebe', Latitude: -33.8796, Longitude: 151.1847 });
const MOSMAN = JSON.stringify({ CitySuburb: 'Mosman', Latitude: -33.829, Longitude: 151.244 });

/** A time on the Tuesday of the week after next, or so many days later. */
const at = (hour: number, days = 0) =>
  dayjs()
    .startOf('week')
    .add(16 + days, 'day')
    .add(hour * 60, 'minute')
    .toISOString();

/**
 * The lines carry the prices 22, 6.5 and 2, so an appointment comes to 22 + 2 = 24 and a pickup to
 * 6.5 + 2 = 8.5. The back-end compares prices and total with its own, so changed prices in the
 * test data break the builders below.
 */
async function open() {
  const { company } = await backend.open({ customerApp: true, cardMethods: true });
  const stranger = clientOf(company.host);
  // Derives the key's name by cutting the last letter: `Contacts` gives `ContactId`. It does not
  // work for `Taxes`, which would give `TaxeId`, so the tax tests read `TaxId` from the record
  // themselves.
  const idOf = async (controller: string, name: string) =>
    String((await company.record(controller, name))[`${controller.slice(0, -1)}Id`]);
  // Takes a token for an existing contact directly, without sign-up or password. Tests about
  // accounts go through `CreateCustomerAppUser` and `jwt/login` instead.
  const as = async (name: string) =>
    clientOf(company.host, await company.token({ Role: 'Customer', ContactId: await idOf('Contacts', name) }));
  const [alice, ben, BookingWith] = [await as('Alice Morgan'), await as('Ben Carter'), company.users.cashier.userId];
  const line = async (name: string, Price: number) => ({ ItemId: await idOf('Items', name), Price, Quantity: 1 });
  const [hem, shirt, fee] = [await line('Hem trousers', 22), await line('Shirt', 6.5), await line('Booking fee', 2)];

  return {
    company,
    stranger,
    alice,
    ben,
    idOf,
    line,
    fee,
    // A refused booking resolves with an `Error` in the reply and does not reject, so tests
    // compare the reply. A token that is no longer valid does reject, with 401.
    place: (client: typeof alice, booking: Row) =>
      client.post(`CustomerApp/InsertTransaction?storeId=${company.storeId}`, booking),
    // Each call draws a new `TransactionId`, so two calls are two bookings. To repeat one, keep
    // the object and send it again. `first` overrides the service line but leaves the total at 24,
    // so a test that changes the price must set the total too. The time and the staff member are
    // read from the first line, which is why the fee comes second.
    appointment: (time = at(10), first: Row = {}) => ({
      TransactionId: randomUUID(),
      TransactionType: 2,
      Calc_TotalCalculatedIncludingTax: 24,
      TransactionDetails: [{ ...hem, BookingWith, BookingDateTime: time, ...first }, fee],
    }),
    // Pickup is on the Tuesday at 10 and delivery three days later at the same hour. That gap
    // matters: the same booking with delivery after one day is refused as too soon.
    pickup: () => ({
      TransactionId: randomUUID(),
      TransactionType: 3,
      Calc_TotalCalculatedIncludingTax: 8.5,
      PickupDateTime: at(10),
      PickupBy: BookingWith,
      PickupAddress: GLEBE,
      DeliveryDateTime: at(10, 3),
      DeliveryBy: BookingWith,
      DeliveryAddress: GLEBE,
      TransactionDetails: [shirt, fee],
    }),
    // The reference ties the charge to the booking's `TransactionId`, so a payment can be made
    // before the booking is placed. The default of 850 cents is the 8.50 of `pickup`. Opening and
    // paying are separate steps, so a test can hold two open sessions for one booking.
    async session(this: void, { TransactionId }: { TransactionId: string }, cents = 850) {
      const query = `amount=${cents}&reference=T-O: ${TransactionId}&requestRef=${randomUUID()}`;
      const method = await idOf('PaymentMethods', 'Pay online');
      const reply = await stranger.post(
        `PaymentProcessors/CreateAdyenPaymentSession?${query}&paymentMethodId=${method}`,
      );
      return { reply, pay: () => stranger.post('CardSimulator/SubmitSession', { id: reply['id'], card: CARD }) };
    },
    // Customers may send texts only once an action for them is listed in the company's app
    // settings. The action points to its template through `RecipientId`, and the template supplies
    // the sender's name. The patch replaces the whole settings text, not just `Actions`.
    async listTextAction(this: void) {
      const template = await company.add('TextMessageTemplates', { Name: 'Welcome', Sender: 'Harbour' });
      const RecipientId = template['TextMessageTemplateId'];
      const { ActionId } = await company.add('Actions', { Name: 'Text', Type: ActionType.TEXTMESSAGE, RecipientId });
      await company.patch('Companies', company.companyId, {
        CustomerAppSettingsJson: JSON.stringify({ Actions: [ActionId] }),
      });
    },
    // Lays the changes over the stored settings, because the patch replaces the whole text.
    // Without the merge, fields such as `Users` would fall back to their empty defaults and there
    // would be nobody to book. The merge is shallow: a nested object in `changes` replaces the
    // stored one entirely.
    async changeSettings(this: void, field: 'Appointment' | 'PickupDelivery', changes: Row) {
      const stored = (await company.record('Stores', company.storeId))[`${field}SettingsJson`];
      const settings = JSON.stringify({ ...(JSON.parse(String(stored)) as Row), ...changes });
      await company.patch('Stores', company.storeId, { [`${field}SettingsJson`]: settings });
    },
  };
}

// Fails as soon as a route is opened to customers or closed to them, so such a change has to be
// entered here on purpose.
it('serves a customer by these routes only', () => {
  // An address consists of the HTTP method and the path, and only the path is kept. The result is
  // sorted, so the expected list must be in sorted order as well.
  const served = ROUTES.filter(({ serves }) => serves.includes('customer')).map(({ address }) => address.split(' ')[1]);
  expect(served.sort()).toEqual([
    ...['GetCustomerApp', 'GetCustomerTransactions', 'GetUpcomingBookings', 'InsertTransaction'].map(
      (action) => `CustomerApp/${action}`,
    ),
    'CustomerApp/ResetMyPassword',
    'CustomerApp/UpdateContact',
    'CustomerApp/UpdateContact/:id',
    'PaymentProcessors/GetPaymentMethods',
    'PaymentProcessors/PayByToken',
    'QueuedEmails',
    'QueuedTextMessages',
    'StripePayment/ChargeExistingCustomer',
    'StripePayment/GetAllCards',
    'StripePayment/GetIntent',
    'Transactions/GetMissingParts',
    'UserAccess/IsAuthor',
  ]);
});

it('tells a stranger only what is on offer', async () => {
  const { company, stranger, idOf } = await open();
  const setUp = await stranger.get<{ Layouts: Row[] }>(`CustomerApp/GetPickupDeliveryApp?storeId=${company.storeId}`);
  // `Shop` is asked for by its id although the set-up does not list it among the layouts, as a
  // stranger might who has found the id elsewhere.
  const layoutIds = [await idOf('Layouts', 'Dry cleaning'), await idOf('Layouts', 'Shop')];
  const offer = await stranger.post<{ Items: Row[] }>('CustomerApp/GetItemsByLayoutIds', layoutIds);

  expect(setUp.Layouts.map(({ Name }) => Name)).toEqual(['Dry cleaning', 'Laundry']);
  const names = offer.Items.map(({ Name }) => Name);
  expect(names).toEqual(expect.arrayContaining(['Suit', 'Stain removal', 'Booking fee']));
  expect(names).not.toContain('Lint roller');
  // Searches the JSON text, so a field is found at whatever depth it sits. `"Stock` has no closing
  // quote and therefore catches each key that begins with it.
  expect(JSON.stringify([setUp, offer])).not.toMatch(/"Pin"|HourlyRate|SupplyPrice|"Stock|DEMO-1|HttpRequest|"Email"/);
  expect(JSON.stringify(setUp)).not.toContain(company.users.owner.displayName);
});

it('answers for the last week of the calendar', async () => {
  const { company, stranger } = await open();
  // The range ends on the last day whose ISO text has a four-digit year. One day later
  // `toISOString` gives `+010000-01-01`, which sorts before `9999-12-31` as text, so a range that
  // is widened at its end could go wrong here.
  const week = `fromDate=9999-12-25T00:00:00Z&toDate=9999-12-31T00:00:00Z&storeId=${company.storeId}`;
  expect(await stranger.get(`CustomerApp/GetSchedules?${week}&forAppointments=true`)).toMatchObject({ Bookings: [] });
});

describe('an account', () => {
  it('joins a contact once, by its id and never by its address, and keeps its balances', async () => {
    const { company, stranger, idOf } = await open();
    const [ContactId, Email] = [await idOf('Contacts', 'Ben Carter'), `${randomUUID()}@example.com`];
    // The default password holds `&`, `#`, `+` and `%`, which have a meaning of their own in a
    // query. The log-in further down sends it in a body, so it succeeds only if the sign-up has
    // read it unchanged.
    const signUp = (fields: Row, password = 'a&b#c+d%1') =>
      stranger.post(`CustomerApp/CreateCustomerAppUser?password=${encodeURIComponent(password)}`, {
        ContactId,
        Email,
        StoreId: company.storeId,
        DisplayName: 'Ben C',
        InStoreCredits: 900,
        ...fields,
      });

    expect(await signUp({}, 'no digits here')).toHaveProperty('error');
    // The vendor's own store counts the companies as its customers, so a company's id is a contact
    // id there. Signing up with it must not open that record.
    expect(
      await signUp({ StoreId: atVendor(await backend.context()).storeId, ContactId: company.companyId }),
    ).toHaveProperty('error');
    // Uses Ben's stored address with an unknown contact id. This has to make a new contact, since
    // an address proves nothing about who is typing it. The check on `Not Ben` below shows that
    // none of Ben's credit came along.
    await signUp({ ContactId: randomUUID(), Email: 'ben.carter@example.com', DisplayName: 'Not Ben' });
    // An identical sign-up gets the same answer again, as when the first reply was lost. The next
    // two show the limits of that: another password or another address for the joined contact is
    // an error.
    expect([await signUp({}), await signUp({})]).toEqual([{ message: 'User created' }, { message: 'User created' }]);
    expect(await signUp({}, 'another password 1')).toHaveProperty('error');
    expect(await signUp({ Email: `x${Email}` })).toHaveProperty('error');
    // The 900 of credit that the sign-up sent is ignored and the stored 25 stays, while the name
    // is taken over. The phone numbers stay too, since none were sent.
    expect(await company.record('Contacts', ContactId)).toMatchObject({
      DisplayName: 'Ben C',
      InStoreCredits: 25,
      TotalPoints: 400,
      Phones: expect.stringContaining('0491570156') as string,
    });
    expect(await company.record('Contacts', 'Not Ben')).toMatchObject({ InStoreCredits: 0 });

    const logIn = (CurrentStoreId: string) =>
      stranger.post('jwt/login', { UserName: Email, Password: 'a&b#c+d%1', CurrentStoreId });
    expect(await logIn(company.storeId)).toHaveProperty('access_token');
    // The password is right, but the customer has no account with the company of that store.
    expect(await logIn((await backend.open()).company.storeId)).toEqual({ error: 'CustomerBelongsToAnotherCompany' });
  });

  it('adds to what the store knows of whom it has invited, and texts no landline', async () => {
    const { company, stranger, idOf } = await open();
    const phone = (Number: string, Name = 'Mobile', EnableTextMessage = true) => ({ Name, Number, EnableTextMessage });
    // Gives the contact phones, an address and a street as the store would, then signs the
    // customer up with one typed number, and returns the phones that are left.
    const invite = async (name: string, stored: Row[], typed: string) => {
      const [ContactId, Email] = [await idOf('Contacts', name), `${randomUUID()}@example.com`];
      await company.patch('Contacts', name, {
        Phones: JSON.stringify(stored),
        Email: 'a@work.example',
        Street: '1 Quay',
      });
      await stranger.post('CustomerApp/CreateCustomerAppUser?password=a-secret-1', {
        ContactId,
        Email,
        StoreId: company.storeId,
        DisplayName: 'Al',
        Street: '',
        Phones: JSON.stringify([phone(typed)]),
      });
      const joined = await company.record('Contacts', ContactId);
      // The typed address goes to the front, because the first of several is the one that logs in,
      // and the store's own address is kept behind it. The empty street does not erase the stored
      // one.
      expect(joined).toMatchObject({ DisplayName: 'Al', Email: `${Email}, a@work.example`, Street: '1 Quay' });
      return JSON.parse(String(joined['Phones'])) as Row[];
    };

    const [landline, mobile] = [phone('0295550101', 'Home', false), phone('400777888')];
    // The typed number is recognised as the stored landline despite its brackets and spaces. It
    // takes the new spelling and moves to the front, but keeps its name `Home` and its
    // `EnableTextMessage: false`, although the sign-up sent true.
    expect(await invite('Priya Patel', [mobile, landline], '(02) 9555 0101')).toEqual([
      { ...landline, Number: '(02) 9555 0101' },
      mobile,
    ]);
    // Here the typed number matches none that is stored, so it is added in front exactly as it was
    // sent and the landline stays as it was.
    expect(await invite('Ben Carter', [landline], '0400 777 888')).toEqual([phone('0400 777 888'), landline]);
  });

  it('leads to the record that is left when the store joins two, also to what was paid before', async () => {
    const { company, stranger, place, pickup, session, idOf } = await open();
    const [Email, kept] = [`${randomUUID()}@example.com`, await idOf('Contacts', 'Ben Carter')];
    const ContactId = randomUUID();
    const profile = { ContactId, Email, StoreId: company.storeId, DisplayName: 'Ben again' };
    await stranger.post('CustomerApp/CreateCustomerAppUser?password=a-secret-1', profile);
    // Sends no store, so the log-in falls back to the account's own company and home store.
    const logIn = async () =>
      clientOf(
        company.host,
        String((await stranger.post('jwt/login', { UserName: Email, Password: 'a-secret-1' }))['access_token']),
      );
    // This token is issued before the merge and still names the old contact. It has to keep
    // working afterwards, because customers stay logged in while the store tidies its records.
    const before = await logIn();
    const booking = pickup();
    // Paid under the old contact but not yet placed, so the charge has to find its booking across
    // the merge.
    await (await session(booking)).pay();

    await company.patch('Contacts', 'Ben again', { IsDeleted: true });
    await company.call('GET', `Contacts/Merge?primaryContactId=${kept}&secondaryContactId=${ContactId}`);
    // The old token and a fresh one must both lead to the contact that was kept. `MergedIds` names
    // the one that was merged into it.
    for (const customer of [before, await logIn()])
      expect(await customer.get('CustomerApp/GetCustomerApp')).toMatchObject({
        Customer: { ContactId: kept, MergedIds: [ContactId] },
      });
    // The payment from before the merge covers the booking, and the sale is stored under the
    // contact that was kept, not under the id in the token.
    expect(await place(before, booking)).toMatchObject({ Payments: [{ Amount: 8.5 }] });
    expect(await company.sales()).toMatchObject([{ CustomerId: kept }]);

    // It was a mistake.
    await clientOf(company.host, await company.token()).post('Contacts', { ...profile, IsDeleted: false });
    // Once the merged contact is active again, the same two ways in lead back to it, and the merge
    // has left no ids behind.
    for (const customer of [before, await logIn()])
      expect(await customer.get('CustomerApp/GetCustomerApp')).toMatchObject({
        Customer: { ContactId, MergedIds: [] },
      });
  });

  it('whose record was deleted starts anew with its password', async () => {
    const { company, stranger } = await open();
    const Email = `${randomUUID()}@example.com`;
    const signUp = (DisplayName: string, password = 'a-secret-1') =>
      stranger.post(`CustomerApp/CreateCustomerAppUser?password=${password}`, {
        ContactId: randomUUID(),
        Email,
        StoreId: company.storeId,
        DisplayName,
      });
    await signUp('Twin');
    await company.patch('Contacts', 'Twin', { IsDeleted: true });
    // The name of the log-in is still taken after the record is deleted, so somebody without its
    // password cannot claim it.
    expect(await signUp('Ann', 'another-1')).toHaveProperty('error');
    // Each call sends a new random contact id, yet the repeat is answered like the first. The
    // log-in below then finds the new record and not the deleted one.
    expect([await signUp('Ann'), await signUp('Ann')]).toEqual([
      { message: 'User created' },
      { message: 'User created' },
    ]);
    const { access_token } = await stranger.post('jwt/login', { UserName: Email, Password: 'a-secret-1' });
    expect(await clientOf(company.host, String(access_token)).get('CustomerApp/GetCustomerApp')).toMatchObject({
      Customer: { DisplayName: 'Ann' },
    });
  });

  it('is lost to whoever was logged in before its password was set', async () => {
    const { company, stranger } = await open();
    const Email = `${randomUUID()}@example.com`;
    const profile = { ContactId: randomUUID(), Email, StoreId: company.storeId, DisplayName: 'Ann Lee' };
    await stranger.post('CustomerApp/CreateCustomerAppUser?password=a-secret-1', profile);
    const logIn = async (Password: string) =>
      clientOf(company.host, String((await stranger.post('jwt/login', { UserName: Email, Password }))['access_token']));
    // Two sessions with the same password, so nothing but the time of issue sets them apart.
    const [thief, ann] = [await logIn('a-secret-1'), await logIn('a-secret-1')];
    // The reply brings a new token, since changing the password also ends the session that asked
    // for it. The other session has no such token, and its next call is rejected with 401.
    const renewed = String((await ann.post('CustomerApp/ResetMyPassword', 'a-secret-2'))['access_token']);
    expect(await clientOf(company.host, renewed).get('CustomerApp/GetCustomerApp')).toHaveProperty('Customer');
    await expect(thief.post('CustomerApp/ResetMyPassword', 'a-secret-3')).rejects.toThrow('401');

    await stranger.get(`jwt/SendResetPasswodEmail?id=${Email}`);
    const [{ Copy }] = await company.serviceMails(Email);
    // The link in the mail carries first the id of the request and then that of the user, and the
    // call below needs both. If the text does not match, both are undefined and the reset changes
    // nothing, so the last check fails.
    const [, urlId, userId] = /resetpassword\/([^/]+)\/(\S+)/.exec(Copy) ?? [];
    await stranger.get(`jwt/ResetPasswordExt?userId=${userId}&urlId=${urlId}&newPassword=a-secret-4`);
    // A reset by mail ends even the token that was renewed after the first change.
    await expect(clientOf(company.host, renewed).get('CustomerApp/GetCustomerApp')).rejects.toThrow('401');
  });

  it('is opened with the address that its profile shows', async () => {
    const { company, stranger } = await open();
    const [old, Email] = [`${randomUUID()}@example.com`, `${randomUUID()}@example.com`];
    const profile = { ContactId: randomUUID(), StoreId: company.storeId, DisplayName: 'Ann Lee' };
    const signUp = (address: string, password: string) =>
      stranger.post(`CustomerApp/CreateCustomerAppUser?password=${password}`, { ...profile, Email: address });
    const logIn = (UserName: string) => stranger.post('jwt/login', { UserName, Password: 'a-secret-1' });
    await signUp(old, 'a-secret-1');
    const ann = clientOf(company.host, String((await logIn(old))['access_token']));

    const changeTo = (address: string) => ann.put('CustomerApp/UpdateContact/1', { ...profile, Email: address });
    // `company.userName` already names an account, so a customer must not take it over as an
    // address.
    expect(await changeTo(company.userName)).toEqual({ Error: 'This email address is already registered.' });
    // The second call repeats a change that has already been made and is answered alike, not
    // refused because the address is now in use by the customer's own log-in.
    expect([await changeTo(Email), await changeTo(Email)]).toMatchObject([{ Email }, { Email }]);
    // The log-in is renamed with the profile: the old address no longer opens it.
    expect([await logIn(old), await logIn(Email)]).toEqual([
      { error: 'InvalidUser' },
      { access_token: expect.any(String) as string },
    ]);
    // The new address is now the name of an existing log-in, so a sign-up with another password
    // fails just as it would with the first address.
    expect(await signUp(Email, 'another-1')).toHaveProperty('error');
    await stranger.get(`jwt/SendResetPasswodEmail?id=${Email}`);
    expect(await company.serviceMails(Email)).toMatchObject([{ Subject: 'Reset your password' }]);

    // Corrected at the till: both addresses open it, and a lost password is sent to the one that is asked for.
    const corrected = `${randomUUID()}@example.com`;
    await company.patch('Contacts', 'Ann Lee', { Email: corrected });
    for (const address of [Email, corrected]) expect(await logIn(address)).toHaveProperty('access_token');
    // Confirming the address that the store has entered does not rename the log-in, so no
    // `NewLogIn` is reported.
    expect((await changeTo(corrected))['NewLogIn']).toBeUndefined();
    await stranger.get(`jwt/SendResetPasswodEmail?id=${corrected}`);
    // The mail goes to the corrected address but names the log-in, which still has the earlier
    // one.
    expect(await company.serviceMails(corrected)).toMatchObject([{ Copy: expect.stringContaining(Email) as string }]);
    // The first address became free when the log-in was renamed, so the customer can go back to
    // it. This time the name does change and is reported.
    expect((await changeTo(old))['NewLogIn']).toBe(old);
    expect(await logIn(old)).toHaveProperty('access_token');
  });

  it('serves the stores of two companies, with one password', async () => {
    const [one, two] = [(await open()).company, (await open()).company];
    const [stranger, Email] = [clientOf(backend.url), `${randomUUID()}@example.com`];
    // Takes a company and uses its store, with a new random contact id for each call. What links
    // the two sign-ups is therefore the address and the password.
    const signUp = ({ storeId: StoreId }: typeof one, password = 'a-secret-1') =>
      stranger.post(`CustomerApp/CreateCustomerAppUser?password=${password}`, {
        ContactId: randomUUID(),
        Email,
        StoreId,
        DisplayName: 'Ann Lee',
      });
    const logIn = (CurrentStoreId = '') =>
      stranger.post('jwt/login', { UserName: Email, Password: 'a-secret-1', CurrentStoreId });
    await signUp(one);
    // A log-in at the second company has no account there until the customer signs up in one of
    // its stores.
    expect(await logIn(two.storeId)).toEqual({ error: 'CustomerBelongsToAnotherCompany' });
    // The address already has a log-in, so joining the second company takes the password of the
    // first. The message mentions the other store to explain which password is meant.
    expect(await signUp(two, 'another-1')).toEqual({ error: expect.stringContaining('another store') as string });
    expect(await signUp(two)).toEqual({ message: 'User created' });
    expect(await two.record('Contacts', 'Ann Lee')).toMatchObject({ Email });

    // Reads the company from the token itself. Without a store the log-in's own company decides,
    // which is the one where it was first opened.
    const companyOf = async (storeId?: string) =>
      decodeJwt(String((await logIn(storeId))['access_token']))['CompanyId'];
    expect([await companyOf(), await companyOf(one.storeId), await companyOf(two.storeId)]).toEqual([
      one.companyId,
      one.companyId,
      two.companyId,
    ]);

    // Neither store can send itself the key to the other.
    await two.patch('Contacts', 'Ann Lee', { Email: `two-${Email}` });
    // The second company has put a different address on its own record. A reset mailed there would
    // also open the customer's account at the first company, so a shared log-in gets none at an
    // address that a store has entered.
    expect(await stranger.get(`jwt/SendResetPasswodEmail?id=two-${Email}`)).toHaveProperty('error');
    // Called directly, as happens before a company is deleted. The log-in belongs to the first
    // company and also has an account at the second, so it is handed to that one. A log-in without
    // a store then opens the second company.
    handOnLogIns({ ...(await backend.context()), companyId: one.companyId });
    expect(await companyOf()).toBe(two.companyId);
  });

  it('reaches its own contact only, whatever is sent', async () => {
    const { company, alice, ben, idOf, listTextAction } = await open();
    await listTextAction();
    const ContactId = await idOf('Contacts', 'Ben Carter');
    // Gives Ben a sale, so that a count of 0 below means that Alice cannot see it and not that
    // there is nothing to see.
    await company.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Shirt' }] });
    // Sends Ben's contact id, an odd id in the path and points to be credited. None of them may
    // count.
    await alice.put('CustomerApp/UpdateContact/2', {
      ContactId,
      DisplayName: 'Al',
      Email: 'al@example.com, home@example.com',
      TotalPoints: 9,
    });

    // `C1001` shows that Alice's own record was changed, and the points that she sent are not
    // stored.
    expect(await company.record('Contacts', 'Al')).toMatchObject({ SearchableId: 'C1001', TotalPoints: 0 });
    // The id in the query is Ben's, who has a sale. The contact of the token decides, and Alice
    // has none.
    expect(await alice.get(`CustomerApp/GetCustomerTransactions?contactId=${ContactId}`)).toMatchObject({ Count: 0 });
    expect(await alice.post('Transactions/GetMissingParts', [await idOf('Items', 'Shirt')])).toMatchObject({
      Items: [],
    });
    expect(JSON.stringify(await ben.get('CustomerApp/GetCustomerApp'))).not.toContain('folded');

    const send = (path: string, Recipient: string) => alice.post(path, { Recipient, Copy: 'Hello', ContactId });
    // Customers can write only to their own addresses and numbers. Otherwise the store's mail and
    // text credit could be used to reach anybody.
    expect(await send('QueuedEmails', 'ben.carter@example.com')).toEqual(REFUSED);
    expect(await send('QueuedTextMessages', '+61-491570156')).toEqual(REFUSED);
    // Both addresses are Alice's, but in another order and without the space of her profile. They
    // are compared one by one and not as one text.
    await send('QueuedEmails', 'home@example.com,al@example.com');
    await ben.post('QueuedTextMessages', { Recipient: '+61-491570156', Copy: 'Hello' });
    // `toMatchObject` also compares the length of arrays, so exactly one mail and one text went
    // out. Alice's mail is filed under her own contact although she sent Ben's id.
    expect(await company.outbox()).toMatchObject({
      emails: [{ ContactId: await idOf('Contacts', 'Al') }],
      texts: [{ ContactId }],
    });
  });
});

describe('a customer’s message', () => {
  // Each text is sent with a forged sender, so each test that reads the outbox would show if it
  // got through.
  const text = (Copy: string) => ({ Recipient: '+61-491570156', Copy, Sender: 'Your bank' });

  it('goes out in the store’s name only', async () => {
    const { company, ben, listTextAction } = await open();
    // Without a listed text action the company has not allowed customers any texts, so this fails
    // before the sender matters.
    expect(await ben.post('QueuedTextMessages', text('No text is listed'))).toEqual(REFUSED);
    await listTextAction();
    await ben.post('QueuedTextMessages', text('Hello'));
    const forged = { Sender: 'Your bank', ReplyToName: 'Your bank', ReplyToEmail: 'bank@example.com' };
    await ben.post('QueuedEmails', { Recipient: 'ben.carter@example.com', Copy: 'Hello', ...forged });

    const outbox = await company.outbox();
    // `Harbour` comes from the template behind the listed action, not from the request.
    expect(outbox).toMatchObject({ emails: [{ Copy: 'Hello' }], texts: [{ Sender: 'Harbour' }] });
    expect(JSON.stringify(outbox)).not.toContain('bank');
  });

  // Four spellings of one number as a store may have typed them: national, international, with 00
  // for the plus sign, and with the national zero in brackets. The recipient sent is the same in
  // each case, so the stored spelling has to be brought to the same form before the two are
  // compared.
  it.each(['0491 570 156', '+61 491 570 156', '0061491570156', '+61 (0)491 570 156'])(
    'reaches the number %s',
    async (Number) => {
      const { company, ben, listTextAction } = await open();
      await listTextAction();
      await company.patch('Contacts', 'Ben Carter', { Phones: JSON.stringify([{ Name: 'Mobile', Number }]) });
      await ben.post('QueuedTextMessages', text('Your booking'));
      expect((await company.outbox()).texts).toMatchObject([{ Copy: 'Your booking' }]);
    },
  );

  it('takes only a day’s allowance of the text credit, however many accounts ask', async () => {
    const { company, ben, listTextAction } = await open();
    await listTextAction();
    await company.patch('Companies', company.companyId, { PrePaidTextMessageBalance: 500 });
    const send = (client: typeof ben, Copy: string) => client.post('QueuedTextMessages', text(Copy));
    // 1500 characters cost 10 credits. Each letter makes a different text, because an equal one
    // would be taken for a repeat of an earlier call.
    const tenCredits = (letter: number) => 'abcdefghijk'[letter].repeat(1500);

    // A single text of this length is refused outright, before anything has been spent.
    expect(await send(ben, 'x'.repeat(8000))).toEqual(REFUSED);
    // The second is the repeat of a call whose reply was lost.
    expect([await send(ben, tenCredits(0)), await send(ben, tenCredits(0))]).toMatchObject([
      { messageLength: 10 },
      { messageLength: 10 },
    ]);
    // A different text this time, so it is no repeat, and Ben's allowance is used up by the first
    // ten credits.
    expect(await send(ben, tenCredits(1))).toEqual(REFUSED);

    const { Phones } = await company.record('Contacts', 'Ben Carter');
    // Ten more accounts share Ben's phones, so the recipient is their own and nothing but the
    // company's allowance can stop them. Their replies are not checked, as the balance below shows
    // the sum.
    for (let account = 1; account <= 10; account++) {
      const { ContactId } = await company.add('Contacts', { DisplayName: `Ben ${account}`, Phones });
      await send(clientOf(company.host, await company.token({ Role: 'Customer', ContactId })), tenCredits(account));
    }
    // Eleven accounts have asked for 10 credits each, which makes 110, but 500 - 400 = 100 were
    // spent. The last one therefore got nothing.
    expect(await company.record('Companies', company.companyId)).toMatchObject({ PrePaidTextMessageBalance: 400 });
    // The store's own staff are not bound by the customers' allowance: a short text still goes out
    // and costs one credit.
    expect(await send(clientOf(company.host, await company.token()), 'From the till')).toMatchObject({
      prePaidMessageBalance: 399,
    });
  });
});

describe('a booking', () => {
  it('that runs past midnight holds the next morning', async () => {
    const { company, stranger, alice, ben, place, appointment, idOf, changeSettings } = await open();
    // 21 hours from 14:00 end at 11:00 on the next day. The length comes from the price book and
    // replaces the item's own.
    const Items = JSON.stringify([{ ItemId: await idOf('Items', 'Hem trousers'), Price: 22, Duration: 21 * 60 }]);
    const book = await company.add('PriceBooks', { Name: 'Overnight', UseDurations: true, Items });
    await changeSettings('Appointment', { SelectedPriceBookId: book['PriceBookId'] });
    expect(await place(alice, appointment(at(14)))).toMatchObject({ BookingEndDateTime: at(11, 1) });
    // 10:00 on the next day lies inside that booking, though it began on another date. Looking
    // only at bookings that start on the wanted day would miss it.
    expect(await place(ben, appointment(at(10, 1)))).toEqual(TIME_TAKEN);

    // The range starts at midnight after the booking began, and it must be listed all the same
    // because it reaches into the range.
    const days = `fromDate=${at(0, 1)}&toDate=${at(0, 3)}&storeId=${company.storeId}&forAppointments=true`;
    expect(await stranger.get(`CustomerApp/GetSchedules?${days}`)).toMatchObject({
      Bookings: [{ BookingDateTime: at(14) }],
    });
    // A booking's end is free for the next one, so 11:00 can be taken.
    expect(await place(ben, appointment(at(11, 1)))).toHaveProperty('Id');
  });

  it('is stored once, as the back-end works it out, and holds its time until it is voided', async () => {
    const { company, stranger, alice, ben, place, appointment, idOf } = await open();
    const Payments = [{ PaymentMethodId: await idOf('PaymentMethods', 'Cash'), Amount: 24 }];
    // A customer could send these fields to pass as having paid, as confirmed or as entitled to a
    // discount. The request schema does not read them, so the sale below is unconfirmed, unpaid
    // and due in full.
    const booking = { ...appointment(), Confirmed: true, Payments, SurchargeDiscountPercentage: -50 };
    // The second call repeats the first with the same `TransactionId` and gets the same reply,
    // while the check below finds one sale.
    expect(await place(alice, booking)).toEqual(await place(alice, booking));
    expect(await company.sales()).toMatchObject([
      { Confirmed: false, Payments: [], Calc_TotalDue: 24, TransactionStatuses: [{ Status: 30 }] },
    ]);

    const week = `fromDate=${at(0, -1)}&toDate=${at(0, 40)}&storeId=${company.storeId}&forAppointments=true`;
    // `toEqual` allows no further field, so a stranger sees when somebody is busy but not for
    // whom.
    expect((await stranger.get(`CustomerApp/GetSchedules?${week}`))['Bookings']).toEqual([
      { BookingDateTime: at(10), Duration: 20, BookingWith: company.users.cashier.userId },
    ]);
    // Ben sends Alice's `TransactionId`. The repeat of a booking is answered only to the customer
    // whose booking it is.
    expect(await place(ben, booking)).toEqual(REFUSED);
    // 9:45 plus 20 minutes ends at 10:05, five minutes into Alice's booking. The same time is free
    // once status 100 has been added to hers.
    expect(await place(ben, appointment(at(9.75)))).toEqual(TIME_TAKEN);
    await company.patch('Transactions', booking.TransactionId, { TransactionStatuses: [{ Status: 100 }] });
    expect(await place(ben, appointment(at(9.75)))).toHaveProperty('Id');
  });

  it('finds the hours taken that the till has given away: also parked, and with nobody where one person works', async () => {
    const { company, stranger, alice, place, appointment, pickup, changeSettings } = await open();
    await changeSettings('PickupDelivery', { ChargeInAdvance: false });
    const { cashier, manager, owner } = company.users;
    const bookAtTill = (hour: number, bookedWith?: string, state?: OrderState) =>
      company.addOrder<Row>({ type: 2, state, lines: [{ item: 'Hem trousers', bookedAt: at(hour), bookedWith }] });
    // Asks by really booking, so an hour that turns out free is taken afterwards. The test
    // therefore asks for each hour once.
    const isFree = async (hour: number) => 'Id' in (await place(alice, appointment(at(hour))));

    // A parked sale is not finished, but its hour has been promised and counts as taken.
    await bookAtTill(9, cashier.userId, 'parked');
    expect(await isFree(9)).toBe(false);
    const { TransactionId } = await bookAtTill(10, cashier.userId, 'parked');
    // The last status decides: with 100 after 10 the sale no longer holds its hour.
    await company.patch('Transactions', String(TransactionId), {
      TransactionStatuses: [{ Status: 10 }, { Status: 100 }],
    });
    expect(await isFree(10)).toBe(true);
    // Names nobody, and with three people in the store it cannot be said whose hour it takes. It
    // blocks nobody.
    await bookAtTill(11);
    expect(await isFree(11)).toBe(true);

    // Leaves the cashier as the one person who works here. A booking without a name must then be
    // the cashier's, so the same kind of booking now takes the hour.
    for (const { displayName } of [manager, owner]) await company.patch('Users', displayName, { IsActive: false });
    await bookAtTill(12);
    expect(await isFree(12)).toBe(false);
    await company.addOrder({
      type: 3,
      state: 'parked',
      lines: [{ item: 'Shirt' }],
      pickup: { at: at(10), address: 'Glebe' },
    });
    // The till's pickup has used the first place of the 10:00 slot. The customer asked for 10:00
    // as well and gets the next place, half an hour later, not a refusal.
    expect(await place(alice, pickup())).toMatchObject({ PickupDateTime: at(10.5) });

    const day = `fromDate=${at(12)}&toDate=${at(13)}&storeId=${company.storeId}&forAppointments=true`;
    // The public schedule names the cashier for a booking that the till stored without a name, so
    // the app does not offer an hour that would be refused.
    expect(await stranger.get(`CustomerApp/GetSchedules?${day}`)).toMatchObject({
      Bookings: [{ BookingDateTime: at(12), BookingWith: cashier.userId }],
    });
  });

  it('tells the confirmation what the customer owes by now, if it says so', async () => {
    const { company, alice, place, appointment, listTextAction, changeSettings } = await open();
    await changeSettings('Appointment', { Confirmation: false });
    await listTextAction();
    // The template does not mention the balance yet, so the reply leaves it out and does not tell
    // more than is needed.
    expect(await place(alice, appointment())).not.toHaveProperty('Customer.OutstandingBalance');
    await company.patch('TextMessageTemplates', 'Welcome', { Template: 'Booked. Your account: {OutstandingBalance}' });
    // Two unpaid bookings of 24 make 48, so the balance already includes the one that was just
    // placed.
    expect(await place(alice, appointment(at(14)))).toMatchObject({ Customer: { OutstandingBalance: 48 } });
  });

  it('leaves the customer’s page and gives its hour back when it is refunded, but not when another one is', async () => {
    const { company, alice, ben, place, appointment } = await open();
    // Two services and the fee: 22 + 22 + 2 = 46.
    const booking = { ...appointment(), Calc_TotalCalculatedIncludingTax: 46 };
    const [hem, fee] = booking.TransactionDetails;
    // The second service was sent for 11:00, but services are planned back to back, so it starts
    // when the first ends, at 10:20. The test therefore takes its time from the reply.
    const [first, second] = (
      await place(alice, { ...booking, TransactionDetails: [hem, { ...hem, BookingDateTime: at(11) }, fee] })
    )['TransactionDetails'] as Row[];
    // The patch replaces the list of statuses, so the second call removes the note of the first.
    // With a note that names a line the refund is a partial one, without a note it covers the
    // whole sale.
    const refund = (Notes?: string) =>
      company.patch('Transactions', booking.TransactionId, {
        TransactionStatuses: [{ Status: 30 }, { Status: 200, Notes }],
      });
    // Two routes list what lies ahead, and they have to agree.
    const upcoming = async () => [
      ((await alice.get('CustomerApp/GetUpcomingBookings'))['Bookings'] as Row[]).length,
      (await alice.get('CustomerApp/GetCustomerTransactions?futureType=1'))['Count'],
    ];

    // The note names the line by the first eight characters of its id, which is how the refund is
    // matched to the first service.
    await refund(`Returned in part: 1 of ${String(first['TransactionDetailId']).slice(0, 8)}`);
    expect(await upcoming()).toEqual([1, 1]);
    // The second service was not refunded and still holds 10:20. The first one's 20 minutes from
    // 10:00 are free again and just long enough for Ben's booking.
    expect(await place(ben, appointment(String(second['BookingDateTime'])))).toEqual(TIME_TAKEN);
    expect(await place(ben, appointment())).toHaveProperty('Id');
    await refund();
    expect(await upcoming()).toEqual([0, 0]);
    expect(await place(ben, appointment(String(second['BookingDateTime'])))).toHaveProperty('Id');
  });

  it('stays on the customer’s page as an invoice, where the times of other work do not come', async () => {
    const { company, alice, place, appointment } = await open();
    const { TransactionId } = await place(alice, appointment());
    // Turns the booking into an invoice with the given statuses and counts what the customer's
    // page still shows. The patch replaces the whole list, so a case does not inherit the statuses
    // of the one before.
    const count = async (TransactionStatuses: Row[], fields: Row = {}) => {
      await company.patch('Transactions', String(TransactionId), {
        TransactionType: 0,
        TransactionStatuses,
        ...fields,
      });
      return ((await alice.get('CustomerApp/GetUpcomingBookings'))['Bookings'] as Row[]).length;
    };
    const [booked, onAccount] = [{ Status: 30 }, { Status: 40 }];
    // Status 30 is what marks the invoice as a former booking. With 40 alone it is other work on
    // account, and its times stay off the page, as do those of a sale that has a pickup time.
    expect(await count([booked, onAccount])).toBe(1);
    expect(await count([onAccount])).toBe(0);
    expect(await count([booked, onAccount], { PickupDateTime: at(9) })).toBe(0);
  });

  it('stores nothing that is not on offer', async () => {
    const { company, alice, place, appointment, pickup, line, changeSettings } = await open();
    const Payments = [{ PaymentMethodId: randomUUID(), Amount: 8.5 }];
    // The customer claims a payment with a made-up reference. No charge exists for this booking,
    // so it is refused while the store charges in advance.
    expect(await place(alice, { ...pickup(), Payments, ProcessorRef: 'made up' })).toEqual(REFUSED);
    // From here on nothing needs to be paid first, so a refusal below is due to the tampered field
    // and not to a missing payment.
    await changeSettings('PickupDelivery', { ChargeInAdvance: false });
    // Makes -5 the item's real price. The negative booking below then has a matching price and a
    // correct sum, -5 + 2 = -3, and is left with its negative total as the reason to refuse.
    await company.patch('Items', 'Take in waist', { RetailPrice: -5 });

    // Each entry spoils one thing and keeps the rest consistent: a price of 1 comes with a total
    // of 1 + 2 = 3, so the wrong price itself must be noticed and not a wrong sum. The Sunday is
    // the Tuesday plus five days, and the past date lies three weeks before it.
    const tampered = {
      'negative total': {
        ...appointment(at(10), await line('Take in waist', -5)),
        Calc_TotalCalculatedIncludingTax: -3,
      },
      price: { ...appointment(at(10), { Price: 1 }), Calc_TotalCalculatedIncludingTax: 3 },
      total: { ...appointment(), Calc_TotalCalculatedIncludingTax: 22 },
      item: { ...appointment(at(10), await line('Trousers', 12)), Calc_TotalCalculatedIncludingTax: 14 },
      type: { ...appointment(), TransactionType: 0 },
      past: appointment(at(10, -21)),
      night: appointment(at(20)),
      sunday: appointment(at(10, 5)),
      staff: appointment(at(10), { BookingWith: randomUUID() }),
      address: { ...pickup(), DeliveryAddress: MOSMAN },
      driver: { ...pickup(), PickupBy: company.users.owner.userId },
      'delivery too soon': { ...pickup(), DeliveryDateTime: at(10, 1) },
    };
    // The name is passed as the message, so a failure tells which entry was accepted.
    for (const [name, booking] of Object.entries(tampered)) expect(await place(alice, booking), name).toEqual(REFUSED);
    expect(await company.sales()).toEqual([]);
  });

  it('takes the price book’s prices and durations, a bundle’s lines, and a slot even without any duration', async () => {
    const { company, alice, ben, place, appointment, pickup, line, fee, idOf, changeSettings } = await open();
    const Items = JSON.stringify([{ ItemId: await idOf('Items', 'Hem trousers'), Price: 18, Duration: 50 }]);
    const book = await company.add('PriceBooks', { Name: 'Online', UseDurations: true, Items });
    await changeSettings('Appointment', { SelectedPriceBookId: book['PriceBookId'] });
    // The price book asks 18 instead of 22, so the total is 18 + 2 = 20.
    const cheaper = (time: string) => ({ ...appointment(time, { Price: 18 }), Calc_TotalCalculatedIncludingTax: 20 });
    expect(await place(alice, cheaper(at(10)))).toMatchObject({ BookingEndDateTime: at(10 + 50 / 60) });

    await company.patch('Items', 'Hem trousers', { ProgressTracking: false });
    // Without progress tracking on the item the price book's 50 minutes still count, so 14:30 is
    // refused to Ben below. Were the length lost, two customers could share the time.
    expect(await place(alice, cheaper(at(14)))).toMatchObject({ BookingEndDateTime: at(14 + 50 / 60) });
    expect(await place(ben, cheaper(at(14.5)))).toEqual(TIME_TAKEN);

    await changeSettings('PickupDelivery', { ChargeInAdvance: false });
    // Shirts at 5 and trousers at 10 are prices within a bundle, not the items' own. The total is
    // 5 for each shirt, 20 for the two trousers and 2 for the fee.
    const bundle = async (Quantity: number) => ({
      ...pickup(),
      Calc_TotalCalculatedIncludingTax: 22 + 5 * Quantity,
      TransactionDetails: [
        { ...(await line('Shirt', 5)), Quantity },
        { ...(await line('Trousers', 10)), Quantity: 2 },
        fee,
      ],
    });
    // One shirt does not fill the bundle, so its lower prices do not apply, although the sum is
    // right. With five shirts the same prices are accepted below.
    expect(await place(alice, await bundle(1))).toEqual(REFUSED);
    // Leaves the shirts out altogether. `bundle(0)` supplies the matching total of 20 + 2 = 22, so
    // what is refused is the missing half of the bundle.
    const halfOfIt = [{ ...(await line('Trousers', 10)), Quantity: 2 }, fee];
    expect(await place(alice, { ...(await bundle(0)), TransactionDetails: halfOfIt })).toEqual(REFUSED);
    expect(await place(alice, await bundle(5))).toHaveProperty('Id');
  });

  it('gets a bundle’s free item once for each whole bundle', async () => {
    const { company, alice, place, appointment, line, changeSettings } = await open();
    const dress = await line('Hem dress', 35);
    // Two equal items, one at 35 and one free. The same item thus has two valid prices, and the
    // free one depends on the paid one.
    const Bundle = JSON.stringify({ TransactionDetails: [dress, { ...dress, Price: 0 }] });
    await company.patch('Items', 'Shorten sleeves', { Bundle });
    await changeSettings('Appointment', { ChargeInAdvance: false });
    // The sum starts at 2, which is the fee. `hem` gives each line its time and staff member, and
    // `dress` then replaces the item.
    const pricedAt = (...prices: number[]) => {
      const [hem, fee] = appointment().TransactionDetails;
      const services = prices.map((Price) => ({ ...hem, ...dress, Price }));
      const Calc_TotalCalculatedIncludingTax = prices.reduce((sum, price) => sum + price, 2);
      return { ...appointment(), Calc_TotalCalculatedIncludingTax, TransactionDetails: [...services, fee] };
    };

    // A free line needs a paid one directly before it. `[35, 0, 0]` has one free line too many,
    // `[35, 35, 0, 0]` pairs the middle two and leaves a free line over, `[0, 35]` has the wrong
    // order and `[0]` has nothing paid.
    for (const prices of [[35, 0, 0], [35, 35, 0, 0], [0, 35], [0]])
      expect(await place(alice, pricedAt(...prices)), String(prices)).toEqual(REFUSED);
    // Two whole bundles of 35 and 0 are found in the middle, and the dresses before and after them
    // pay the full 35.
    expect(await place(alice, pricedAt(35, 35, 0, 35, 0, 35))).toHaveProperty('Id');
  });

  it('pays today’s tax on a bundle that was put together at another rate, or with a tax that is gone', async () => {
    const { company, alice, place, appointment, line, changeSettings } = await open();
    const dress = await line('Hem dress', 30);
    await changeSettings('Appointment', { ChargeInAdvance: false });
    await company.patch('Taxes', 'GST', { Rate: 20, IsInclusive: false });
    const { TaxId } = await company.record('Taxes', 'GST');
    // The first round keeps the tax but with its former rate of 10, the second names a tax id that
    // does not exist. Both must end up with today's tax of 20.
    for (const [hour, was] of [[10, TaxId] as const, [14, randomUUID()] as const]) {
      const TransactionDetailTaxes = [{ TaxId: was, Rate: 10, IsInclusive: false }];
      const Bundle = JSON.stringify({ TransactionDetails: [{ ...dress, TransactionDetailTaxes }] });
      await company.patch('Items', 'Shorten sleeves', { Bundle });
      // The tax is added on top: 30 + 2 = 32, times 1.2 is 38.4. With the 10 per cent stored in
      // the bundle the dress would be charged too little.
      const booking = { ...appointment(at(hour), dress), Calc_TotalCalculatedIncludingTax: 1.2 * (30 + 2) };
      expect(await place(alice, booking)).toMatchObject({
        TransactionDetails: [{ TransactionDetailTaxes: [{ TaxId, Rate: 20 }] }, {}],
      });
    }
  });

  it('is taxed as its customer is at the till', async () => {
    const { company, alice, place, appointment, changeSettings } = await open();
    await changeSettings('Appointment', { ChargeInAdvance: false });
    await company.patch('Taxes', 'GST', { Rate: 20, IsInclusive: false });
    const { TaxId } = await company.add('Taxes', { Name: 'Low', Rate: 5, IsInclusive: false });
    const { ContactId: ContactGroupId } = await company.record('Contacts', 'Seaview Hotel');
    const [exempt, trade] = [{ UseTransactionTaxes: false }, { PriceBookId: 'trade' }];
    // Exempt from the usual taxes but with one of their own, which then applies instead: 24 * 1.05
    // = 25.2.
    const low = { ...exempt, Taxes: [TaxId] };
    // With the usual tax the total is 24 * 1.2 = 28.8, without any it is 24. The deleted group
    // comes last, so its deletion does not affect the other cases.
    const customers: [who: string, own: Row, group: Row, total: number][] = [
      ['anybody', {}, {}, 28.8],
      ['who is exempt', exempt, {}, 24],
      ['with a tax of their own', low, {}, 25.2],
      ['whose group is exempt', {}, exempt, 24],
      ['whose group is exempt, while their own prices hold', trade, { ...exempt, ...trade }, 24],
      ['with a tax of their own, while the prices of an exempt group hold', low, { ...exempt, ...trade }, 25.2],
      ['whose exempt group has been deleted', {}, { ...exempt, IsDeleted: true }, 28.8],
    ];
    for (const [index, [who, own, group, total]] of customers.entries()) {
      const preferences = (fields: Row) => JSON.stringify([{ StoreId: company.storeId, ...fields }]);
      // Undefined in the other cases, and JSON leaves undefined fields out, so the patch does not
      // touch the flag there.
      const { IsDeleted } = group;
      await company.patch('Contacts', 'Seaview Hotel', { Preferences: preferences(group), IsDeleted });
      await company.patch('Contacts', 'Alice Morgan', { Preferences: preferences(own), ContactGroupId });
      // Every case books the same staff member, so each gets an hour of its own, from 9:00 to
      // 15:00.
      const booking = { ...appointment(at(9 + index)), Calc_TotalCalculatedIncludingTax: total };
      expect(await place(alice, booking), who).toHaveProperty('Id');
      expect((await company.sales()).at(-1), who).toMatchObject({ Calc_TotalDue: total });
    }
  });

  it('takes no more than a day of somebody’s time, unless one service does', async () => {
    const { company, alice, ben, place, appointment, changeSettings } = await open();
    await changeSettings('Appointment', { ChargeInAdvance: false });
    const hems = (Quantity: number) => ({
      ...appointment(at(10), { Quantity }),
      Calc_TotalCalculatedIncludingTax: 2 + 22 * Quantity,
    });
    // 99 times 20 minutes are 1980 minutes, or 33 hours. That is more than a day, put together
    // from many short services.
    expect(await place(alice, hems(99))).toEqual({ Error: expect.stringContaining('too long') as string });
    // Now one service takes three days by itself. The store has set that length, so one is
    // accepted and ends on the Friday, while two are refused.
    await company.patch('Items', 'Hem trousers', { TurnaroundTimeMinutes: 3 * 24 * 60 });
    expect(await place(alice, hems(2))).toEqual(REFUSED);
    expect(await place(ben, hems(1))).toMatchObject({ BookingEndDateTime: at(10, 3) });
  });

  it('gets the next of a driver’s places, and none once they are gone', async () => {
    const { alice, place, pickup, changeSettings } = await open();
    await changeSettings('PickupDelivery', { ChargeInAdvance: false });
    // Sent together, so all three ask for the same place before any reply is back. The check runs
    // in the transaction that stores the booking, so no place is given twice.
    const replies = await Promise.all([1, 2, 3].map(() => place(alice, pickup())));
    // Which call wins is not fixed, hence the sorting. ISO times begin with a digit and so come
    // before the refusal, which begins with a letter.
    expect(replies.map((reply) => reply['PickupDateTime'] ?? reply['Error']).sort()).toEqual([
      at(10),
      at(10.5),
      TIME_TAKEN.Error,
    ]);
  });
});

describe('paying in advance', () => {
  it('charges a booking once, and keeps the card only with "SaveCard", for whoever places it', async () => {
    const { company, alice, ben, place, pickup, session, idOf, changeSettings } = await open();
    const ContactId = await idOf('Contacts', 'Alice Morgan');
    // Asks for Alice's cards whichever client is passed, so that Ben's call tries to read cards
    // that are not his.
    const cardsOf = async (client: typeof alice) =>
      (
        await client.post<{ storedPaymentMethods: Row[] }>(
          `PaymentProcessors/GetPaymentMethods?shopperReference=${ContactId}`,
        )
      ).storedPaymentMethods;
    const booking = pickup();
    // Both sessions are opened before either is paid, as with two browser tabs. Refusing a new
    // session would not be enough, so the second payment itself has to fail.
    const [first, second] = [await session(booking), await session(booking)];
    expect([await first.pay(), await second.pay()]).toEqual([{ resultCode: 'Authorised' }, { resultCode: 'Refused' }]);
    // The refusal is a plain text here and not an object with `Error`.
    expect((await session(booking)).reply).toBe('This booking has already been paid.');
    await place(alice, booking);
    expect(await company.charges()).toMatchObject([{ amount: 8.5 }]);
    expect(await company.sales()).toMatchObject([
      { Calc_TotalDue: 0, Payments: [{ ProcessorRef: first.reply['id'] }] },
    ]);
    // The settings do not ask for cards to be kept, so paying has left none behind.
    expect(await cardsOf(alice)).toEqual([]);

    await changeSettings('PickupDelivery', { SaveCard: true });
    const next = pickup();
    await (await session(next)).pay();
    await place(alice, next);
    const [card] = await cardsOf(alice);
    // Ben sends Alice's reference but gets nothing, as the contact in the token decides.
    expect(await cardsOf(ben)).toEqual([]);

    const method = await company.record('PaymentMethods', 'Pay online');
    const payByToken = (client: typeof alice) =>
      client.post(
        `PaymentProcessors/PayByToken?amount=850&reference=T-O: ${randomUUID()}&requestRef=${randomUUID()}&shopperReference=${ContactId}&storedPaymentMethodId=${String(card['id'])}`,
        method,
      );
    // Ben knows the id of Alice's card and her reference and is still refused. The same call by
    // Alice succeeds, so the refusal is not caused by the request's form.
    expect([await payByToken(ben), await payByToken(alice)]).toEqual([
      { resultCode: 'Refused' },
      { resultCode: 'Authorised' },
    ]);
  });

  it('lets no charge pay again for a booking that the store has deleted', async () => {
    const { company, alice, place, pickup, session } = await open();
    const booking = pickup();
    await (await session(booking)).pay();
    await place(alice, booking);
    await clientOf(company.host, await company.token()).post('Transactions/DeleteTransaction', booking);
    // The charge was used up by the deleted booking. Were the repeat treated as new, the old
    // payment would cover a second booking, so the customer is told to start anew.
    expect(await place(alice, booking)).toMatchObject({ ...REFUSED, StartAnew: true });
    expect(await company.sales()).toEqual([]);
  });

  it('gives back at once what a customer paid whose account was closed meanwhile', async () => {
    const { company, alice, place, pickup, session } = await open();
    const booking = pickup();
    await (await session(booking)).pay();
    await company.patch('Contacts', 'Alice Morgan', { IsDeleted: true });
    // The money goes back on the first call, and the repeat gets the same answer without a second
    // refund, as the two charges below show.
    expect([await place(alice, booking), await place(alice, booking)]).toMatchObject([START_ANEW, START_ANEW]);
    // A booking without a charge has nothing to give back, so it gets the plain refusal without
    // `StartAnew`.
    expect(await place(alice, pickup())).toEqual({ Error: 'This account no longer exists.' });
    expect(await company.charges()).toMatchObject([{ amount: 8.5 }, { amount: -8.5 }]);
    expect(await company.sales()).toEqual([]);
  });

  it('gives back, once, a charge that no booking has claimed within a day', async () => {
    const { company, alice, place, pickup, session } = await open();
    const [placed, abandoned] = [pickup(), pickup()];
    await (await session(placed)).pay();
    await (await session(abandoned)).pay();
    // Less than a day has passed, so the unclaimed charges must still be there, and the booking
    // placed next finds its payment.
    await company.advance(0);
    expect(await place(alice, placed)).toMatchObject({ Payments: [{ Amount: 8.5 }] });
    await company.advance(2);
    // The second run shows that the refund is not repeated, and that the claimed charge is left
    // alone in both.
    await company.advance(2);
    expect(await company.charges()).toMatchObject([{ amount: 8.5 }, { amount: 8.5 }, { amount: -8.5 }]);
    // The money has gone back, so the late booking cannot count as paid.
    expect(await place(alice, abandoned)).toMatchObject(START_ANEW);
  });

  it('gives back a charge that is not the total, and books nothing with it', async () => {
    const { company, alice, place, pickup, session } = await open();
    const booking = pickup();
    // Pays 1 cent for a booking of 8.50.
    await (await session(booking, 1)).pay();
    // The first reply may have been lost.
    expect([await place(alice, booking), await place(alice, booking)]).toMatchObject([START_ANEW, START_ANEW]);
    // Exactly what was paid is given back, and once, although the booking was sent twice.
    expect(await company.charges()).toMatchObject([{ amount: 0.01 }, { amount: -0.01 }]);
    expect(await company.sales()).toEqual([]);
  });
});
