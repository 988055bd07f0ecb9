/*
 * Opens an item page, starts a navigation that a guard holds up, and asks the page for its answer
 * before the guard decides.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { expect, it } from 'vitest';
import { stillHere } from './still-here';

@Component({ template: '' })
class ItemPage {
  readonly isStillHere = stillHere();
}

// In the second row the router reuses the component, so nothing is destroyed and only the changed
// address can tell.
it.each([
  ['leads to another page', '/reports', true, false],
  ['leads to another record on the same page', '/item/2', true, false],
  ['is refused', '/reports', false, true],
])('waits for the end of a navigation that %s', async (_, target, mayPass, stays) => {
  let verdict = Promise.resolve(true);
  // Reads the variable at each call, so the first navigation passes and the next one waits.
  const canActivate = [() => verdict];
  const routes = [
    { path: 'item/:id', component: ItemPage, canActivate },
    { path: 'reports', children: [], canActivate },
  ];
  TestBed.configureTestingModule({ providers: [provideRouter(routes)] });
  const page = await (await RouterTestingHarness.create()).navigateByUrl('/item/1', ItemPage);
  expect(await page.isStillHere()).toBe(true);

  const guard = Promise.withResolvers<boolean>();
  verdict = guard.promise;
  void TestBed.inject(Router).navigateByUrl(target);
  // Not awaited yet: the guard is resolved only below, so waiting here would never end.
  const answer = page.isStillHere();
  guard.resolve(mayPass);
  expect(await answer).toBe(stays);
});
