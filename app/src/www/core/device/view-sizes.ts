/*
 * Turns the window's width into a size class through media queries.
 */
import type { BreakpointObserver } from '@angular/cdk/layout';
import { map, type Observable } from 'rxjs';
import { ViewSize } from '../state/view-size';

const BREAKPOINTS = new Map([
  ['(max-width: 599.98px)', ViewSize.XS],
  ['(min-width: 600px) and (max-width: 959.98px)', ViewSize.SM],
  ['(min-width: 960px) and (max-width: 1279.98px)', ViewSize.MD],
  ['(min-width: 1280px) and (max-width: 1919.98px)', ViewSize.LG],
  ['(min-width: 1920px)', ViewSize.XL],
]);

/** The window's size class, now and whenever it changes. */
export function observeViewSize(observer: BreakpointObserver): Observable<ViewSize> {
  // At 1000px the third query matches and gives MD. A fractional width between two ranges, such as
  // 599.99px, matches none and falls back to XS.
  return observer
    .observe([...BREAKPOINTS.keys()])
    .pipe(map(({ breakpoints }) => [...BREAKPOINTS].find(([query]) => breakpoints[query])?.[1] ?? ViewSize.XS));
}
