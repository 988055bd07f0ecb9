/*
 * Shows the current sale as blocks of lines and reacts to each line that is added. The blocks are
 * computed from the sale in the shared state, while new lines arrive through a stream that the
 * parent hands in. A new line is kept as the last added, which scrolls it into view, and may at
 * once open its edit dialog or ask the parent, through the output, for add-ons.
 */
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { lineBlocks } from '@www/counter/saved-transaction/lines/line-blocks';
import { isRepriced, memberText, quantityText, variantText } from '@www/counter/saved-transaction/lines/line-texts';
import type { Observable } from 'rxjs';
import type { AddIntoRequest } from '../item-grid/item-picks';
import { LineEditing } from './line-editing';

/** The lines of the current sale, each group as one block. */
@Component({
  selector: 'transaction-details-list-edit',
  imports: [KIT],
  templateUrl: './transaction-details-list-edit.html',
  styleUrl: './transaction-details-list-edit.scss',
})
export class TransactionDetailsListEdit implements OnInit {
  readonly onItemAddedToList = input.required<Observable<TransactionDetail>>();
  readonly onAddIntoClick = output<AddIntoRequest>();

  protected readonly editing = inject(LineEditing);
  protected readonly state = inject(StateProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #log = inject(LogProvider);

  protected readonly isRepriced = isRepriced;
  protected readonly memberText = memberText;
  protected readonly quantityText = quantityText;
  protected readonly variantText = variantText;
  protected readonly blocks = computed(() => lineBlocks(this.state.currentTransaction?.TransactionDetails ?? []));
  /**
   * Equality is switched off so that the same line set twice still notifies, and the list scrolls
   * to it again.
   */
  protected readonly lastAdded = signal<TransactionDetail | undefined>(undefined, { equal: () => false });

  constructor() {
    afterNextRender(() => (this.#host.scrollTop = this.#host.scrollHeight));
    // Runs after rendering, because the `.last-added` element is looked up in the DOM. `nearest`
    // does not move a line that is already in view.
    afterRenderEffect(() => {
      if (this.lastAdded()) this.#host.querySelector('.last-added')?.scrollIntoView({ block: 'nearest' });
    });
  }

  ngOnInit(): void {
    this.#log.log(['Current Transaction: ', this.state.currentTransaction]);
    // Read here, as a required input has no value yet in the constructor. takeUntilDestroyed is
    // handed its DestroyRef, since this hook runs outside an injection context.
    this.onItemAddedToList()
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe((line) => this.#welcome(line));
  }

  protected addInto(line: TransactionDetail, mode?: AddIntoRequest['mode']): void {
    mode ??= line.Item.AllowAddSubitems ? 'variant' : 'add-on';
    this.onAddIntoClick.emit({ transactionDetail: line, mode });
  }

  #welcome(line: TransactionDetail): void {
    this.lastAdded.set(line);
    // The edit dialog wins when an item asks for both. An add-on does not ask for add-ons of its
    // own.
    const { AutoEditPopup, AutoPopupAddOns, AllowAddOns, IsAddOn } = line.Item;
    if (AutoEditPopup) void this.editing.showDetail(line);
    // The grid must first finish the pick that brought the line.
    else if (AutoPopupAddOns && AllowAddOns && !IsAddOn) setTimeout(() => this.addInto(line, 'add-on'));
  }
}
