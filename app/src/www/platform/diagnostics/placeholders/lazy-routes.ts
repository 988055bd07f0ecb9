/*
 * Defines a view full of filler text together with the route that opens it, so that both can load
 * as one lazy part.
 */
import { Component } from '@angular/core';
import type { Routes } from '@angular/router';

const PARAGRAPH =
  'Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor incididunt ut labore et dolore ' +
  'magna aliqua. Ut enim ad minim veniam, quis nostrud exercitation ullamco laboris nisi ut aliquip ex ea commodo ' +
  'consequat. Duis aute irure dolor in reprehenderit in voluptate velit esse cillum dolore eu fugiat nulla pariatur. ' +
  'Excepteur sint occaecat cupidatat non proident, sunt in culpa qui officia deserunt mollit anim id est laborum. ';
const LENGTH = 88_000;

/** Filler that exists only behind its own route table, to watch a lazy load with. */
@Component({
  selector: 'lazy-view',
  template: '<div class="page-content" tabindex="0"><h1>lazy!</h1><p>{{ filler }}</p></div>',
  host: { class: 'page', role: 'main' },
})
export class LazyView {
  /**
   * repeat drops the fraction: 88,000 / 446 is 197.3, so 197 copies make 87,862 characters. They
   * are made at run time, so the download carries the paragraph once.
   */
  protected readonly filler = PARAGRAPH.repeat(LENGTH / PARAGRAPH.length);
}

export const LAZY_ROUTES: Routes = [{ path: '', component: LazyView }];
