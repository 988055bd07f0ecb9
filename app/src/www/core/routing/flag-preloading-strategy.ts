import { inject, Injectable } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { type Observable, of } from 'rxjs';
import { LogProvider } from '../log/log-provider';

/** Fetches an area ahead of its first use when its route has `data: { preload: true }`. */
@Injectable({ providedIn: 'root' })
export class FlagPreloadingStrategy implements PreloadingStrategy {
  readonly #logProvider = inject(LogProvider);
  readonly preloadedModules: string[] = [];

  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (!route.data?.['preload']) return of(null);
    const { path = '' } = route;
    this.preloadedModules.push(path);
    this.#logProvider.log(`Preloaded: ${path}`);
    return load();
  }
}
