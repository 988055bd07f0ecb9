/*
 * Serves the help pages: look-up and search for the public, editing for authors. All of it works
 * on the records that `ofService` selects, whatever company the caller belongs to. Pages may share
 * a permalink as long as their domains differ. Readers get one of these versions through
 * `preferred`, while writers use `pageAt` to keep the pair of permalink and domain unique.
 */
import { z } from 'zod';
import type { Context } from '../frame/context';
import { Refusal } from '../frame/errors';
import { authorRoute, publicRoute, routeFor } from '../frame/route';
import type { StoredRecord } from '../storage/records';
import { type Page, pages } from './pages';
import { ofService } from './service';

/**
 * Must equal the permalink in `FIRST_PAGES` whose copy is JSON, so that the search can skip that
 * page.
 */
const VIDEO_LIST = 'training-videos';

const pageSchema = z.object({
  PageId: z.string().nullish(),
  Title: z.string().max(200),
  // Dots alone are no segment of an address, so such a page could never be opened again.
  Permalink: z.string().trim().max(200).regex(/[^.]/),
  Domain: z.string().max(200),
  Copy: z.string().max(1_000_000),
});

function shown({ Id, Revision, PageId, Title, Permalink, Domain, Copy }: StoredRecord & Page) {
  return { Id, Revision, PageId, Title, Permalink, Domain, Copy };
}

/** Of the pages under one permalink: the caller's brand's own, or else the first. */
function preferred<Row extends Page>(versions: Row[], domain: string | undefined): Row | undefined {
  return versions.find(({ Domain }) => Domain === domain) ?? versions.at(0);
}

/**
 * Wants the exact domain, without the fall-back that `preferred` has.
 */
function pageAt(context: Context, { Permalink, Domain }: Pick<Page, 'Permalink' | 'Domain'>) {
  return pages.childrenOf(ofService(context), Permalink).find((page) => page.Domain === Domain);
}

/**
 * A tag becomes a space, so that the words on either side of it do not run together.
 */
const textOf = (html: string) => html.replace(/<[^>]*>/g, ' ');

export const pageRoutes = [
  publicRoute('GET Pages/GetPage/:permalink', { params: { permalink: z.string() } }, (context, { permalink }) => {
    const page = preferred(pages.childrenOf(ofService(context), permalink), context.sender.domain);
    return page && shown(page);
  }),

  publicRoute('GET Pages/Search', { params: { searchText: z.string().default('') } }, (context, { searchText }) => {
    const wanted = searchText.trim().toLowerCase();
    // Every text includes the empty one, so without this line a blank search would return nearly
    // all pages.
    if (!wanted) return [];
    const holds = (text: string) => text.toLowerCase().includes(wanted);
    // The version is chosen before it is searched: a brand's own page hides the others under its
    // permalink, even if only they hold the text. Pages with a match in the title come first.
    return [...Map.groupBy(pages.list(ofService(context)), ({ Permalink }) => Permalink).values()]
      .flatMap((versions) => preferred(versions, context.sender.domain) ?? [])
      .filter(({ Permalink, Title, Copy }) => Permalink !== VIDEO_LIST && (holds(Title) || holds(textOf(Copy))))
      .sort((a, b) => Number(holds(b.Title)) - Number(holds(a.Title)))
      .map(({ Title, Permalink }) => ({ Title, Permalink }));
  }),

  routeFor(
    'author',
    'account',
    'customer',
    'reseller',
  )('GET UserAccess/IsAuthor', {}, ({ caller }) => caller === 'author'),

  authorRoute('GET Pages', {}, (context) => pages.list(ofService(context)).map(shown)),

  // A new page's permalink is a GUID, by which a repeat is known.
  authorRoute('POST Pages', { body: pageSchema }, (context, { body }) =>
    shown(pageAt(context, body) ?? pages.create(ofService(context), { ...body, PageId: null })),
  ),

  authorRoute('PUT Pages/:id', { body: pageSchema }, (context, { body }) => {
    const stored = pages.find(ofService(context), body.PageId);
    if (!stored) throw new Refusal('This page has been deleted.');
    // Passes when the address is free, since `stored` is then compared with itself, and when the
    // page found there is this very page.
    if ((pageAt(context, body) ?? stored).PageId !== stored.PageId)
      throw new Refusal('Another page of this domain has that permalink.');
    return shown(pages.update(ofService(context), stored, body));
  }),

  authorRoute('DELETE Pages/:id', { params: { id: z.string() } }, (context, { id }) => {
    pages.remove(ofService(context), id);
    return true;
  }),
];
