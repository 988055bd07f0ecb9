/*
 * Asks the back-end whether the user is an author and redirects to the start page if not.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { map } from 'rxjs';

export const IsAuthorGuard: CanActivateFn = () => {
  const startPage = inject(Router).parseUrl(joinRoute(inject(StateProvider).appRoot, 'start'));
  // Only an exact true admits the user; any other answer, null included, turns into the redirect.
  return inject(HttpServiceProvider)
    .get('UserAccess/IsAuthor')
    .pipe(map((isAuthor) => isAuthor === true || startPage));
};
