/*
 * Turns a stored JSON list of category ids into one tickable entry for each category of the store,
 * and emits the ticked ids as JSON again. ngOnInit builds the entries once; after that a change
 * alters Selected on those same objects, and categoriesUpdated collects what is ticked. Stored ids
 * that the store no longer has get no entry, so the first emission already drops them.
 */
import { afterNextRender, Component, inject, input, type OnInit, output, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import { parseList } from '@model/json-twins';
import { KIT } from '@shared/kit';

/** Limits a template to the lines of some categories. With none ticked it covers every transaction. */
@Component({
  selector: 'categories-selector',
  imports: [KIT],
  templateUrl: './categories-selector.html',
  styles: `
    mat-button-toggle {
      flex: 1;
      line-height: 1.2;
      white-space: normal;
    }
    span {
      display: inline-block;
      line-height: 1.2;
      vertical-align: middle;
    }
  `,
  host: { class: 'stack' },
})
export class CategoriesSelector implements OnInit {
  /** Read once. The tidied choice is emitted at the start, and after every change. */
  readonly categoriesJson = input<string | null>();
  readonly categoriesJsonChange = output<string>();

  protected readonly byCategory = signal(false);
  protected categories: NameValue[] = [];
  readonly #state = inject(StateProvider);

  constructor() {
    // ngOnInit has filled the entries by then. Emitting in the constructor itself would send an
    // empty list.
    afterNextRender(() => this.categoriesUpdated());
  }

  ngOnInit(): void {
    const chosen = parseList<string>(this.categoriesJson());
    this.categories = (this.#state.Store?.Categories ?? []).map(
      ({ CategoryId, Name }) => new NameValue({ Key: CategoryId, Name, Selected: chosen.includes(CategoryId) }),
    );
    // A stored list of nothing but unknown ids therefore opens as all transactions.
    this.byCategory.set(this.categories.some(({ Selected }) => Selected));
  }

  protected categoryModeChanged(byCategory: boolean): void {
    this.byCategory.set(byCategory);
    // The ticks live in the entries, so without this the next emission would still hold the hidden
    // choice instead of [].
    if (!byCategory) for (const category of this.categories) category.Selected = false;
    this.categoriesUpdated();
  }

  protected categoriesUpdated(): void {
    const ids = this.categories.filter(({ Selected }) => Selected).map(({ Key }) => Key);
    this.categoriesJsonChange.emit(Utilities.stringify(ids));
  }
}
