import { Directive, inject, input, model, type OnInit } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';

/** What the fields for a quantity and for a measured amount have in common. */
@Directive()
export abstract class GoodsField<Count extends number | null | undefined> implements OnInit {
  readonly count = model.required<Count>();
  readonly disabled = input(false);

  protected readonly state = inject(StateProvider);
  /** The line came from the sale that is being returned, whose customer gets its money back. */
  protected isReturned = false;

  ngOnInit(): void {
    this.isReturned = !!this.state.currentTransaction?.returnedSale && Number(this.count()) < 0;
  }

  /** Who types 1 there means one returned, and not one more sold. */
  protected typed(count: Count): void {
    this.count.set(this.isReturned && Number(count) > 0 ? (-Number(count) as Count) : count);
  }
}
