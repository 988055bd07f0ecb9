import { Component, inject, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { KIT } from '@shared/kit';
import { debounceTime, distinctUntilChanged, switchMap, tap } from 'rxjs';
import { PublishedPages } from '../published-pages';

const PAUSE_MS = 500;

@Component({
  selector: 'help-search',
  imports: [KIT, MatAutocompleteModule, ReactiveFormsModule],
  template: `
    <mat-form-field class="full-width" subscriptSizing="dynamic">
      <mat-icon matPrefix>search</mat-icon>
      <input
        matInput
        focusOnInit
        placeholder="Search help"
        aria-label="Search help"
        [formControl]="field"
        [matAutocomplete]="suggestions"
      />
      @if (isSearching()) {
        <mat-spinner matSuffix diameter="24" aria-label="Searching" />
      }
    </mat-form-field>
    <mat-autocomplete #suggestions (optionSelected)="choose($event.option.value)">
      @for (page of helpPagesFound(); track page.Permalink) {
        <mat-option [value]="page.Permalink">{{ page.Title }}</mat-option>
      }
    </mat-autocomplete>
  `,
  styles: 'mat-spinner { margin-inline: var(--space-3); }',
})
export class HelpSearch {
  /** The permalink of the page that was chosen. */
  readonly chosen = output<string>();

  readonly #pages = inject(PublishedPages);
  protected readonly field = new FormControl('', { nonNullable: true });
  protected readonly isSearching = signal(false);
  protected readonly helpPagesFound = toSignal(
    this.field.valueChanges.pipe(
      debounceTime(PAUSE_MS),
      distinctUntilChanged(),
      tap((text) => this.isSearching.set(!!text)),
      switchMap((text) => this.#pages.search(text)),
      tap(() => this.isSearching.set(false)),
    ),
  );

  clear(): void {
    if (this.field.value) this.field.setValue('');
  }

  protected choose(permalink: unknown): void {
    this.chosen.emit(String(permalink));
  }
}
