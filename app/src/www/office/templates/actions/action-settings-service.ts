/*
 * Keeps the list of the store's actions on top of `RecordList`, supplying what is particular to
 * actions: where the records are, how a row reads and what a new one starts with.
 */
import { inject, Injectable } from '@angular/core';
import type { Action } from '@model/templates/action';
import { RecordList } from '@shared/records/record-list';
import { ActionTypePipe, TriggerActionPipe } from './action-pipes';

@Injectable({ providedIn: 'root' })
export class ActionSettingsService extends RecordList<Action> {
  readonly selectedAction = this.selected;
  readonly editingAction = this.editing;

  /**
   * A function, so that each call reads the current store. Without a store there are no actions.
   */
  protected readonly records = () => this.state.Store?.Actions ?? [];
  readonly #triggerName = inject(TriggerActionPipe);
  readonly #typeName = inject(ActionTypePipe);

  addAction(Name: string) {
    return this.add(Object.assign(this.modelFactory.createAction(), { Name }));
  }

  protected rowOf({ Name, Type, TriggerAction }: Action) {
    // Both names are asked for in their shortened form.
    const subTitle = `${this.#typeName.transform(Type, 'text', true)} - ${this.#triggerName.transform(TriggerAction, true)}`;
    return { icon: 'play_arrow', title: Name, subTitle };
  }

  protected override offeredAs() {
    return 'action' as const;
  }
}
