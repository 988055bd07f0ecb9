/*
 * Lists the pay structures of the company draft and lets the user add, edit and delete them. The
 * dialog works on a separate object, and its result is put into a new array that goes to the draft
 * to be saved. A structure that is still assigned to a user is not deleted.
 */
import { Component, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { Utilities } from '@core/utilities/utilities';
import { EmployeePayStructure } from '@model/company/employee-pay-structure';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { CompanyDraft } from '../company/company-draft';
import { NewEditPayStructure } from './new-edit-pay-structure';

/**
 * The refusal to delete names at most this many users.
 */
const NAMED_USERS = 3;

/** Every change is stored at once. */
@Component({
  selector: 'pay-structures-tab',
  imports: [KIT],
  templateUrl: './pay-structures-tab.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class PayStructuresTab {
  readonly #dialogs = inject(DialogProvider);
  readonly #draft = inject(CompanyDraft);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected get structures(): EmployeePayStructure[] {
    return this.#draft.currentCompany.EmployeePayStructures;
  }

  protected async addEditPayStructure(listed?: EmployeePayStructure): Promise<void> {
    const currentPayStructure = new EmployeePayStructure();
    // The dialog changes its object in place. With a copy, cancelling leaves the listed structure
    // as it was.
    if (listed) currentPayStructure.copyFrom(Utilities.getObjectCopy(listed));
    const dialog = this.#dialogs.openMediumSizeVariableHeight<NewEditPayStructure, EmployeePayStructure>(
      NewEditPayStructure,
      { width: '600px' },
    );
    const edited = await firstValueFrom(resultOf(dialog, { currentPayStructure, isNew: !listed }));
    // Closing without saving gives nothing, and nothing is stored.
    if (!edited) return;
    const position = this.structures.findIndex(({ Id }) => Id === edited.Id);
    // An edited structure keeps its place: with ids 4 and 6, editing 6 replaces position 1. An
    // unknown id gives -1 and goes to the end. Both ways make a new array and leave the draft's
    // own alone.
    await this.#save(position < 0 ? [...this.structures, edited] : this.structures.with(position, edited));
  }

  protected async deletePayStructure({ Id, Name }: EmployeePayStructure): Promise<void> {
    // Users refer to a structure by its Id. If five of them have it, the message names the first
    // three.
    const users = this.state.Company?.Users.filter(({ PayStructure }) => PayStructure === Id).slice(0, NAMED_USERS);
    if (users?.length) {
      const names = users.map(({ DisplayName }) => DisplayName).join(', ');
      return void this.#toasts.toastError(`"${Name}" has been used for "${names}" and cannot be deleted`);
    }
    const text = `Are you sure you want to delete "${escapeHtml(Name)}" ?`;
    if (await this.#dialogs.confirm({ title: 'Delete pay structure', text, yes: 'Yes', no: 'No' }))
      await this.#save(this.structures.filter((each) => each.Id !== Id));
  }

  #save(EmployeePayStructures: EmployeePayStructure[]): Promise<boolean> {
    return this.#draft.saveCompany({ EmployeePayStructures });
  }
}
