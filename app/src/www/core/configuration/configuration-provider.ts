import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { catchError, map, type Observable, of } from 'rxjs';
import { LogProvider } from '../log/log-provider';
import type { MenuDefinition, TemplateTypeDefinition } from './configuration';

/** Reads texts and tables from the English text file, whatever language the interface shows. */
@Injectable({ providedIn: 'root' })
export class ConfigurationProvider {
  readonly #http = inject(HttpClient);
  readonly #logProvider = inject(LogProvider);
  readonly #content = signal<unknown>(undefined);

  /** Emits once the file has been read. A file that cannot be read leaves the content as it was. */
  init(): Observable<void> {
    return this.#http.get<unknown>('./assets/i18n/en.json').pipe(
      map((content) => this.#content.set(content)),
      catchError((error: unknown) => of(this.#logProvider.handleError(error))),
    );
  }

  /** The value under a dotted key, such as "GENERAL.OK". */
  instant(key: 'MENUS'): Record<string, MenuDefinition> | undefined;
  instant(key: 'SETTINGS.TEMPLATES.TYPES'): Record<string, TemplateTypeDefinition> | undefined;
  instant(key: string): string | undefined;
  instant(key: string): unknown {
    return key
      .split('.')
      .reduce((node, part) => (node as Record<string, unknown> | undefined)?.[part], this.#content());
  }

  /** The text under a dotted key; empty when there is none. */
  text(key: string): string {
    return this.instant(key) ?? '';
  }

  /** The entries of `MENUS`, in the order of their keys. */
  get menus(): MenuDefinition[] {
    return Object.values(this.instant('MENUS') ?? {});
  }
}
