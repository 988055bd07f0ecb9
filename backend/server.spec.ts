/*
 * Drives the running back-end over HTTP and checks behaviour that crosses its parts: how a path
 * finds its action, what one company's token can reach, who hears what on an event stream, how
 * injected faults look to a caller, and how pictures are served. The tests share one backend, and
 * each opens companies of its own, so records and faults stay with the test that made them. Calls
 * under test go through `client` or `fetch`, while `company` sets the scene and reads back what
 * was stored.
 */
import { describe, expect, it } from 'vitest';
import type { Row, TestCompany } from './testing/controls-client';
import { clientOf, useBackend } from './testing/test-backend';

const backend = useBackend();

/**
 * Reads six record lists side by side. `Promise.all` keeps the order of the names, so a result
 * from before a test's calls can be compared directly with one from after them.
 */
const everythingOf = (company: TestCompany) =>
  Promise.all(
    ['Contacts', 'Transactions', 'Taxes', 'Items', 'Stores', 'Companies'].map((controller) =>
      company.records(controller),
    ),
  );

/** Gathers the events of a company's stream as they come. */
async function listen(company: TestCompany, token: string) {
  // `fetch` resolves as soon as the headers are in, while the body stays open. When no connection
  // can be made it rejects here, which the test of a company that is down relies on. The id goes
  // out in upper case, so the tests hold only if the route accepts it that way.
  const response = await fetch(
    `${backend.url}/api/realtime/Companies/${company.companyId.toUpperCase()}?token=${token}`,
  );
  let text = '';
  // Not awaited: the pipe goes on adding to `text` while the test runs. `ended` gives 'cut' when
  // the connection breaks and undefined when it ends in order. The catch also keeps a broken
  // stream from surfacing as an unhandled rejection.
  const ended = response.body
    ?.pipeThrough(new TextDecoderStream())
    .pipeTo(new WritableStream({ write: (chunk) => void (text += chunk) }))
    .catch(() => 'cut');
  // Parses the whole text anew at each call, so the function can be handed to `expect.poll`. A
  // data line counts once its line break has come, so a half-received event is left out instead of
  // failing in `JSON.parse`. The text "event: snapshot\ndata: null\n" becomes ['snapshot', null].
  const events = () =>
    [...text.matchAll(/event: (\w+)\ndata: (.*)\n/g)].map(([, event, data = '']) => [
      event,
      JSON.parse(data) as unknown,
    ]);
  return { events, ended };
}

describe('the proxy route', () => {
  it('matches in any case, prefers a named action, and logs an unknown path', async () => {
    const { company, client } = await backend.open();
    // Lower case and a slash before the query must still lead to the action, not to a record with
    // the key "getall".
    expect(await client.get('contacts/getall/?revision=-1')).toHaveProperty('Collection');
    expect((await client.send('GET', 'Nowhere/AtAll?x=1')).status).toBe(404);
    // The log keeps the method and the path as it was typed, without the query.
    expect(await company.unknownPaths()).toEqual(['GET Nowhere/AtAll']);
    // A bad body does not make `post` reject. It resolves to an object with `Error`, which is why
    // the refusals below are checked by that property.
    expect(await client.post('Contacts', { ContactId: 7 })).toHaveProperty('Error');
  });

  it("keeps one company's token away from another's rows", async () => {
    // The first company owns the rows and the client belongs to the second, so each call below is
    // made with the wrong company's token.
    const [{ company: theirs }, { client }] = [await backend.open(), await backend.open()];
    const sale = await theirs.addOrder<Row & { TransactionId: string }>({
      lines: [{ item: 'Lint roller' }],
      customer: 'Ben Carter',
    });
    const ben = await theirs.record<Row & { ContactId: string }>('Contacts', 'Ben Carter');
    const tax = await theirs.record<Row & { TaxId: string }>('Taxes', 'GST');
    // Taken after the sale was added, so a difference at the end can come only from the calls in
    // between.
    const before = await everythingOf(theirs);

    // Reads answer as if the foreign id did not exist, with null or an empty list, so the reply
    // doesn't reveal that the row is there.
    expect(await client.get(`Contacts/FindContactsById?contactId=${ben.ContactId}`)).toBeNull();
    expect(await client.get(`contacts/GetContactDetailsById/${ben.ContactId}`)).toBeNull();
    expect(await client.get(`Contacts/FindContacts?searchTerm=ben&storeId=${theirs.storeId}`)).toEqual([]);
    expect(await client.post('Transactions/GetByTransactionIds', [sale.TransactionId])).toEqual([]);
    expect(
      await client.get(`jwt/SwitchStore?userId=${theirs.users.owner.userId}&newStoreId=${theirs.storeId}`),
    ).toBeNull();

    // The number in the path says nothing about the owner. The GUID in the body names the foreign
    // row, and that is what must be refused.
    expect(await client.put('Taxes/1', { ...tax, Rate: 0 })).toHaveProperty('Error');
    expect(await client.put('Stores/1', { StoreId: theirs.storeId, Name: 'Mine' })).toHaveProperty('Error');
    expect(await client.put('Companies/1', { CompanyId: theirs.companyId, Name: 'Mine' })).toHaveProperty('Error');
    expect(await client.put('Transactions/1', sale)).toHaveProperty('Error');
    expect(await client.post('InStoreCredits', { ContactId: ben.ContactId, Amount: 9 })).toHaveProperty('Error');
    // Creating with an id that another company already uses must neither overwrite that row nor
    // return it.
    expect(await client.post('Taxes', tax)).toHaveProperty('Error');
    expect(await client.post('Transactions', sale)).toHaveProperty('Error');
    // The replies to these three calls are left open. What counts is the comparison below, which
    // would show a deleted tax, a renamed contact or a changed sale.
    await client.delete(`Taxes/${tax.TaxId}`);
    await client.put('Contacts/1', { ...ben, DisplayName: 'Mine' });
    await client.post('Transactions/UpdateMulti?revision=1', [
      { ...sale, InStoreCredits: [{ ContactId: ben.ContactId, Amount: -25 }] },
    ]);

    expect(await everythingOf(theirs)).toEqual(before);
  });
});

describe('the event stream', () => {
  it('tells strangers and customers the outcome of a payment, but not what was paid', async () => {
    const { company } = await backend.open();
    // The order of the keys matters, because `heard` compares the payload as JSON text. `notice`
    // adds `paymentRef` and `dateTime`, which must not come through.
    const outcome = { requestRef: 'R', success: false, pspReference: 'P', reason: 'Declined' };
    const notice = { paymentRef: 'sale', ...outcome, dateTime: 'now' };
    // Published before anyone listens, so it is the standing document that both streams get as
    // their snapshot.
    await company.publish('authorization', notice);
    const streams = [
      await listen(company, ''),
      await listen(company, await company.token({ Role: 'Customer', ContactId: 'c' })),
    ];
    // Sent ahead of the second authorization on purpose. If it reached these listeners it would
    // stand between the snapshot and the message, so no waiting is needed to prove that it is
    // missing.
    await company.publish('iframPaymentSuccessful', notice);
    await company.publish('authorization', notice);

    const heard = { functionId: 'authorization', payload: JSON.stringify(outcome) };
    for (const { events } of streams) {
      await expect.poll(events).toEqual([
        ['snapshot', heard],
        ['message', heard],
      ]);
    }
  });

  it('sends the standing document, then changes; a stranger hears only of payments', async () => {
    const [{ company }, other] = [await backend.open(), await backend.open()];
    // Without a payload, the event carries an empty string.
    await company.publish('logout');
    const [member, stranger] = [
      await listen(company, await company.token()),
      await listen(company, await other.company.token()),
    ];
    await company.publish('updateQueue', { count: 2 });
    await company.publish('authorization', { success: true });

    const payment = ['message', { functionId: 'authorization', payload: '{"success":true}' }];
    await expect
      .poll(member.events)
      .toEqual([
        ['snapshot', { functionId: 'logout', payload: '' }],
        ['message', { functionId: 'updateQueue', payload: '{"count":2}' }],
        payment,
      ]);
    // The standing `logout` isn't for a stranger, who gets null as the snapshot. The `updateQueue`
    // that came before the payment is missing too.
    await expect.poll(stranger.events).toEqual([['snapshot', null], payment]);
  });
});

describe('faults', () => {
  it('take one company down, with its stream and its calls without a token', async () => {
    const [{ company }, other] = [await backend.open(), await backend.open()];
    const stream = await listen(company, '');
    await company.goDown();

    // An open stream breaks off; it doesn't end in order.
    expect(await stream.ended).toBe('cut');
    await expect(listen(company, '')).rejects.toThrow();
    // This client has no token, so the host must be enough to tell which company is down.
    await expect(clientOf(company.host).get('Stores/IsAlive')).rejects.toThrow();
    expect(await other.client.get('Stores/IsAlive')).toBe(true);
    await company.comeBack();
    expect(await clientOf(company.host).get('Stores/IsAlive')).toBe(true);
  });

  it('fail or cut a call before its work, and drop or hold its reply after it', async () => {
    const { company, client } = await backend.open();
    const addNote = (Copy: string) => client.post('Notes', { Copy });
    // Each fault is used up by one call, so the four faults meet the four posts in the order in
    // which they were set. The path is in lower case and still matches `Notes`.
    const once = { path: 'notes', times: 1 };
    await company.fail(once);
    await company.cut(once);
    await company.dropReply(once);
    await company.hold(once);

    // One after the other, since posts sent together could meet the faults in another order.
    for (const name of ['failed', 'cut', 'dropped']) await expect(addNote(name)).rejects.toThrow();
    // Not awaited yet, because the reply comes only after `release`.
    const held = addNote('held');
    await expect
      .poll(() => company.calls('Notes'))
      .toMatchObject([500, 'cut', 'dropped', 'held'].map((outcome) => ({ outcome })));
    // The company starts with five notes, which are skipped. 'failed' and 'cut' left nothing
    // behind, while 'dropped' and 'held' were stored although their callers had no reply at this
    // point.
    expect((await company.records('Notes')).slice(5)).toMatchObject([{ Copy: 'dropped' }, { Copy: 'held' }]);
    await company.release();
    expect(await held).toMatchObject({ Copy: 'held' });
  });

  it('answer with half a reply or a foreign page', async () => {
    const { company, client } = await backend.open();
    await company.halveReply({ path: 'Notes', times: 1 });
    await company.answerWithForeignPage({ path: 'Notes', times: 1 });

    // The call itself resolves, since the headers arrive. Reading the body is what fails.
    await expect((await client.send('POST', 'Notes', { Copy: 'half' })).text()).rejects.toThrow();
    const foreign = await client.send('POST', 'Notes', { Copy: 'foreign' });
    // The status is 200, so a caller can't tell the foreign page by its status. The record list
    // below shows that this note was never made.
    expect([foreign.status, await foreign.text()]).toEqual([200, expect.stringContaining('<!doctype html>')]);
    expect((await company.records('Notes')).slice(5)).toMatchObject([{ Copy: 'half' }]);
  });

  it('swallow what is said on a silent line, also the replies to what was said before', async () => {
    const { company, client } = await backend.open();
    const stream = await listen(company, '');
    const answers: unknown[] = [];
    // The second handler takes a rejection quietly, as these calls may break off when the backend
    // shuts down.
    const addNote = (Copy: string) =>
      void client.post('Notes', { Copy }).then(
        (reply) => answers.push(reply),
        () => undefined,
      );
    await company.hold({ path: 'Notes', times: 1 });
    addNote('under way');
    // Waits until the first note is stored and only its reply is outstanding. Going silent earlier
    // could swallow the request itself.
    await expect.poll(() => company.calls('Notes')).toMatchObject([{ outcome: 'held' }]);

    await company.goSilent();
    await company.release();
    addNote('swallowed');
    // Releasing the held reply doesn't deliver it: its outcome turns from 'held' to 'swallowed'.
    await expect.poll(() => company.calls('Notes')).toMatchObject([{ outcome: 'swallowed' }, { outcome: 'swallowed' }]);
    await company.publish('authorization', { requestRef: 'R' });
    // Only the snapshot from the opening has arrived.
    expect(stream.events()).toHaveLength(1);

    await company.comeBack();
    // The same connection lived through the silence and now receives its second event.
    await expect.poll(stream.events).toHaveLength(2);
    expect(await client.get('Stores/IsAlive')).toBe(true);
    // Replies lost in the silence stay lost after the return, unlike the event on the stream.
    expect(answers).toEqual([]);
    expect((await company.records('Notes')).slice(5)).toMatchObject([{ Copy: 'under way' }]);
  });
});

describe('pictures', () => {
  it('are served without a token', async () => {
    const { client } = await backend.open();
    const barcode = await fetch(`${backend.url}/api/ext/code39?value=A3.2.12`);
    const ImageData = Buffer.from(await barcode.arrayBuffer()).toString('base64');
    // `atob` gives one character per byte. The dot stands for the first byte of the PNG signature,
    // which is not a letter.
    expect(atob(ImageData)).toMatch(/^.PNG/);
    expect((await fetch(`${backend.url}/api/ext/qrcode?value=`)).status).toBe(400);

    const { ImageId } = await client.post<{ ImageId: string }>('Images?noStoreId=true', {
      Name: 'code.png',
      ImageData,
    });
    const served = await fetch(`${backend.url}/api/images/${ImageId}`);
    expect(Buffer.from(await served.arrayBuffer()).toString('base64')).toBe(ImageData);
    // An image made with `noStoreId=true` is served by its id but isn't in the store's list.
    expect(await client.get('Images')).toEqual([]);
  });
});
