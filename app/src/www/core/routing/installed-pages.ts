import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ConfigurationProvider } from '../configuration/configuration-provider';

/** Tells whether this build has a page, so that nothing offers a way to one that it lacks. */
@Injectable({ providedIn: 'root' })
export class InstalledPages {
  readonly #configuration = inject(ConfigurationProvider);
  readonly #router = inject(Router);

  /** A top-level area, such as "signup". */
  hasArea(area: string): boolean {
    return this.#router.config.some(({ path }) => path?.split('/')[0] === area);
  }

  /** A route below the application root, such as "account/users". */
  hasStaffPage(route: string): boolean {
    return this.#configuration.menus.some(({ ROUTE }) => ROUTE === route);
  }
}
