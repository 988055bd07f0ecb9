/*
 * Defines the collection of help pages and fills it while its counter still stands at zero.
 * `Permalink` acts as the parent key, so one look-up returns all the versions of a page.
 */
import settings from '../../app/settings.json' with { type: 'json' };
import type { Context } from '../frame/context';
import { lastNumber } from '../storage/counters';
import { Collection } from '../storage/records';
import { FIRST_PAGES } from './first-pages';
import { ofService } from './service';

export interface Page {
  PageId: string;
  Title: string;
  Permalink: string;
  /**
   * Compared exactly with the sender's domain to choose a version.
   */
  Domain: string;
  Copy: string;
}

export const pages = new Collection<Page>({
  controller: 'Pages',
  key: 'PageId',
  owner: 'company',
  parent: 'Permalink',
});

/** Only into a new data file: a page that an author has deleted stays deleted. */
export function writeFirstPages(context: Context): void {
  const service = ofService(context);
  if (lastNumber(service, pages.controller) > 0) return;
  for (const page of FIRST_PAGES) pages.create(service, { ...page, Domain: settings.brands.vendaro.domain });
}
