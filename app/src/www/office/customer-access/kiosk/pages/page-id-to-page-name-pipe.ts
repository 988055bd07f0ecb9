import { inject, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { KioskPage } from '@model/kiosk/kiosk-page';

/** A text of one of the kiosk's saved pages. The menu is none of them. */
@Pipe({ name: 'pageIdToPageName' })
export class PageIdToPageNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: string, field: Exclude<keyof KioskPage, 'buttons'>): string {
    const page = this.#state.Store?.KioskSettings.pages.find(({ pageId }) => pageId === id);
    return page ? (page[field] ?? '') : 'Home page';
  }
}
