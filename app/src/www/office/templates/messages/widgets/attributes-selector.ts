/*
 * Keeps a list of attribute ids that comes in and goes out as JSON text. The text is parsed once
 * at the start and blank ids are dropped. After the first render, and after each addition or
 * removal, the list is stored in a signal and emitted as text, so the bound field follows it.
 */
import { afterNextRender, Component, inject, input, type OnInit, output, signal } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { EmptyGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import { parseList } from '@model/json-twins';
import { KIT } from '@shared/kit';
import { AttributeIdToNamePipe } from '@shared/pipes/lookup-pipes';

/** Chooses the item attributes that a template shows with each line. */
@Component({
  selector: 'attributes-selector',
  imports: [AttributeIdToNamePipe, KIT, MatChipsModule],
  templateUrl: './attributes-selector.html',
  host: { class: 'row wrap spread' },
})
export class AttributesSelector implements OnInit {
  /** Read once. The tidied list is emitted at the start, and after every change. */
  readonly attributesJson = input<string | null>();
  /**
   * The name must be that of the input plus `Change`, or the two-way binding would not find it.
   */
  readonly attributesJsonChange = output<string>();

  protected readonly state = inject(StateProvider);
  protected readonly ids = signal<string[]>([]);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    // By now `ngOnInit` has filled the ids. Emitting sooner would change the bound field while the
    // parent is still being checked.
    afterNextRender(() => this.#attributesUpdated(this.ids()));
  }

  ngOnInit(): void {
    // Inputs are not yet set in the constructor, so the text is read here. An `EmptyGuid` between
    // two real ids is dropped and those two keep their order; an id stored twice stays twice.
    this.ids.set(parseList<string>(this.attributesJson()).filter((id) => id && id !== EmptyGuid));
  }

  /**
   * An attribute already in the list leaves it untouched, and nothing is emitted; a new one goes
   * to the end.
   */
  protected addAttribute({ AttributeId, Name }: { AttributeId: string; Name: string }): void {
    if (this.ids().includes(AttributeId)) this.#toasts.toast(`Attribute "${Name}" has already been added.`);
    else this.#attributesUpdated([...this.ids(), AttributeId]);
  }

  protected removeAttribute(position: number): void {
    // Goes by position, so of two equal ids only the one picked is removed. `toSpliced` returns a
    // new array, which the signal needs to notice the change: position 1 of a, b, c leaves a, c.
    this.#attributesUpdated(this.ids().toSpliced(position, 1));
  }

  protected tellWhenThereAreNone(): void {
    // A missing store counts as having no attributes.
    if (!this.state.Store?.Attributes.length) this.#toasts.toast('No attributes defined.');
  }

  /**
   * Every change passes through here, so that the signal and the emitted text cannot drift apart.
   */
  #attributesUpdated(ids: string[]): void {
    this.ids.set(ids);
    this.attributesJsonChange.emit(Utilities.stringify(ids));
  }
}
