/*
 * Tests the help pages, the feedback form and the loading of a store's items over HTTP against a
 * test backend. Authors' calls go through `clientOf` with a token, while `read` posts to the proxy
 * with a domain in a header, because that domain decides which version of a page comes back.
 */
import { SAMPLE_STORE_ID } from '@www/platform/diagnostics/fixed-values';
import { expect, it } from 'vitest';
import { clientOf, useBackend } from '../testing/test-backend';
import type { Page } from './pages';

const backend = useBackend();

async function author() {
  const { company } = await backend.open();
  return clientOf(backend.url, await company.token({ IsAuthor: true }));
}

async function read(url: string, domain: string): Promise<unknown> {
  const headers = { 'content-type': 'application/json', domain };
  const body = JSON.stringify({ url, method: 'GET' });
  return (await fetch(`${backend.url}/proxy/route`, { method: 'POST', headers, body })).json();
}

it('prefers the caller’s brand, and keeps a permalink unique within one', async () => {
  const client = await author();
  const draft = {
    Title: 'Questions',
    Permalink: crypto.randomUUID(),
    Domain: 'kemrith.example',
    Copy: '100% <b>wool</b>',
  };
  const page = await client.post<Page>('Pages', draft);
  // A repeated post finds the page by its permalink and domain, and returns it instead of making a
  // second one.
  expect(await client.post('Pages', draft)).toEqual(page);

  // The page is found by the `PageId` in the body; the number in the address plays no part.
  expect(await client.put('Pages/1', { ...page, Permalink: 'faq' })).toMatchObject({ Revision: 2 });
  expect(await read('pages/getpage/faq', 'kemrith.example')).toMatchObject({ Title: 'Questions' });
  expect(await read('pages/getpage/faq', 'other.example')).toMatchObject({ Title: 'Frequently asked questions' });
  // `%25` arrives as a percent sign and is matched as plain text, so only the copy with "100%" is
  // found.
  expect(await read('pages/Search?searchText=%25', 'kemrith.example')).toEqual([
    { Title: 'Questions', Permalink: 'faq' },
  ]);
  expect(await client.put('Pages/1', { ...page, Permalink: 'faq', Domain: 'vendaro.example' })).toHaveProperty('Error');
  expect(await client.put('Pages/1', { ...page, Permalink: '..' })).toHaveProperty('Error');
});

// The blank text ends the search at once. The other two stand only in the JSON of the video list
// and inside link tags, which the search leaves out.
it.each(['', 'VideoSource', 'href'])('finds nothing for "%s"', async (text) => {
  expect(await read(`pages/Search?searchText=${text}`, 'vendaro.example')).toEqual([]);
});

it('refuses feedback without a rating from 1 to 5', async () => {
  const feedback = { Company: 'A', Contact: 'B', ReplyEmail: 'c', Description: 'D', StoreId: '', CompanyId: '' };
  const send = (Rating?: number) => clientOf(backend.url).post('Feedbacks', { ...feedback, Rating });
  // 1.5 lies within the range, but is no whole number.
  for (const rating of [undefined, 0, 6, 1.5]) expect(await send(rating)).toHaveProperty('Error');
  expect(await send(5)).toBe(true);
});

it('shows the dashboard the items of its own and of the sample store, but of no other', async () => {
  const [{ client, company }, other] = [await backend.open(), await backend.open()];
  const count = async (id: string) =>
    (await client.post<{ items: [] }>(`ext/LoadStore?storeId=${id}`, null)).items.length;
  expect(await count(company.storeId)).toBeGreaterThan(0);
  expect(await count(SAMPLE_STORE_ID)).toBeGreaterThan(0);
  expect(await count(other.company.storeId)).toBe(0);
});
