/*
 * Lists the kiosk's custom pages and lets the user add, edit and delete them. `addPage` opens the
 * page dialog, waits for its result and puts that into a new array, which the model input passes
 * back to a host bound both ways. The array and its pages are never changed in place.
 */
import { Component, inject, model } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Utilities } from '@core/utilities/utilities';
import type { KioskPage } from '@model/kiosk/kiosk-page';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { AddPage, type EditedPage } from './add-page';

@Component({
  selector: 'custom-pages',
  imports: [KIT],
  template: `
    <div><button matButton="tonal" (click)="addPage()">Add page</button></div>
    @if (pages().length) {
      <div class="card flush" role="list">
        @for (page of pages(); track page.pageId) {
          <div class="list-row" role="listitem">
            <span class="list-row-text">
              {{ page.name }} <small>{{ page.title }}</small> <small>{{ page.subtitle }}</small>
            </span>
            <button matIconButton [attr.aria-label]="'Delete ' + page.name" (click)="deletePage($index)">
              <mat-icon>delete</mat-icon>
            </button>
            <button matIconButton [attr.aria-label]="'Edit ' + page.name" (click)="addPage($index)">
              <mat-icon>edit</mat-icon>
            </button>
          </div>
        }
      </div>
    }
  `,
  styles: ':host { max-inline-size: 500px; }',
  host: { class: 'stack' },
})
export class CustomPages {
  /**
   * Each update sets a new array, which is what makes the model notify its host.
   */
  readonly pages = model.required<KioskPage[]>();

  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);

  /** With a position, edits a copy of that page. */
  protected async addPage(position = -1): Promise<void> {
    const isNew = position < 0;
    // The dialog writes into the page it is given, so without the copy a cancelled edit would
    // still show in the list.
    const page = isNew ? this.#factory.createKioskPage() : Utilities.getObjectCopy(this.pages()[position]);
    const data: EditedPage = { page, isNew };
    // `disableClose` keeps a click on the backdrop or the Escape key from discarding the edits.
    const dialog = this.#dialogs.openMediumSizeVariableHeight<AddPage, KioskPage>(AddPage, {
      data,
      disableClose: true,
    });
    const edited = await firstValueFrom(dialog.afterClosed());
    // With pages A, B and C, an edit at position 1 gives A, edited, C, while a new page goes to
    // the end.
    if (edited) this.pages.update((pages) => (isNew ? [...pages, edited] : pages.with(position, edited)));
  }

  protected deletePage(position: number): void {
    this.pages.update((pages) => pages.toSpliced(position, 1));
  }
}
