import { inject, Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type { Action } from '@model/templates/action';
import { RecordList } from '@shared/records/record-list';
import { RegisterOffer } from '@shared/records/register-offer';
import { ActionTypePipe, TriggerActionPipe } from './action-pipes';

@Injectable({ providedIn: 'root' })
export class ActionSettingsService extends RecordList<Action> {
  readonly selectedAction = this.selected;
  readonly editingAction = this.editing;

  protected readonly create = this.modelFactory.createAction;
  protected readonly records = () => this.state.Store?.Actions ?? [];
  readonly #offer = inject(RegisterOffer);
  readonly #triggerName = inject(TriggerActionPipe);
  readonly #typeName = inject(ActionTypePipe);

  addAction(Name: string) {
    this.selected.set(Object.assign(this.create(), { Name }));
    return this.save();
  }

  override async save() {
    const saved = await super.save();
    if (saved?.isNew) void this.#offer.offer('action', saved.record.ActionId);
    return saved;
  }

  protected rowOf({ Name, Type, TriggerAction }: Action) {
    const subTitle = `${this.#typeName.transform(Type, 'text', true)} - ${this.#triggerName.transform(TriggerAction, true)}`;
    return { icon: 'play_arrow', title: Name, subTitle };
  }

  /** The back-end finds an action by its `ActionId`; the number in the path is always 1. */
  protected override draftOf(edited: Action): Action {
    edited.ExtraData = Utilities.stringify(edited.ActionExtraData);
    return Object.assign(this.copyOf(edited), { Id: 1 });
  }
}
