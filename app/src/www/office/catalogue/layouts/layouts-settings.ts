/*
 * Lets the user pick, add, copy, save and delete layouts, with the records object of the item
 * settings service doing the storing. The methods here ask the questions, report a copy's result
 * and keep the registers in step. A new layout is offered to the registers once it has been
 * stored, and a deleted one is taken out of those that list it. Saving the open layout is left to
 * the details component, which the template passes in.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Layout } from '@model/catalogue/layout';
import { ModelFactory } from '@model/model-factory';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { RegisterOffer } from '@shared/records/register-offer';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ItemSettingsService } from '../item-settings-service';
import { LayoutSettingsService } from './layout-settings-service';
import { LayoutsDetails } from './layouts-details';

/** The pages of item buttons that a register can show. */
@Component({
  selector: 'layouts-settings',
  imports: [KIT, LayoutsDetails, SidenavSelector],
  templateUrl: './layouts-settings.html',
  host: { class: 'page' },
})
export class LayoutsSettings {
  protected readonly settings = inject(ItemSettingsService);
  protected readonly state = inject(StateProvider);
  protected readonly layouts = this.settings.layouts;
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #registers = inject(RegisterOffer);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    // Only this first refresh asks for a selection. The refresh after a save leaves that option
    // out.
    this.layouts.updateNavItems({ selectFirst: true });
    inject(LayoutSettingsService)
      .onSaved.pipe(takeUntilDestroyed())
      .subscribe(() => this.layouts.updateNavItems());
  }

  protected setSelectedLayout(layout: Layout): void {
    this.layouts.show(layout);
  }

  protected async saveLayout(editor: LayoutsDetails): Promise<void> {
    await editor.save();
  }

  protected async addNewLayout(): Promise<void> {
    // The callback's parameters are named after the model's fields, so the shorthand object writes
    // both straight onto the new layout.
    const layout = await askUntilStored<string, Layout>(
      (name) => this.#entryForm.askForNew('layout', { typed: name }),
      (Name, LayoutId) => this.layouts.insert(Object.assign(this.#factory.createLayout(), { Name, LayoutId })),
    );
    // Without a stored layout there is no id to offer to a register.
    if (layout) await this.#registers.offer('layout', layout.LayoutId);
  }

  protected async duplicateLayout(layout: Layout): Promise<void> {
    // The keys after the spread win, so the copy gets its own name and does not go in under the
    // original's id.
    const copy = await this.layouts.insert(layout.remade({ ...layout, Name: `${layout.Name} copy`, LayoutId: '' }));
    if (copy) this.#toasts.toast('Layout duplicated successfully.');
    else this.#toasts.toastError('Error duplicating the layout.');
  }

  protected async deleteLayout(layout: Layout): Promise<void> {
    const text = 'Are you sure you want to delete this layout permanently?';
    const confirm = { title: `Delete ${layout.Name} layout?`, text, yes: 'Yes, delete' };
    // The registers are touched only when the delete reports success, so they keep the id of a
    // layout that stays.
    if (await this.layouts.delete(layout, { confirm })) await this.#takeOffRegisters(layout);
  }

  /**
   * Changes the registers one after the other, each awaited before the next. Without a loaded
   * store there is no list, and the loop has nothing to do.
   */
  async #takeOffRegisters({ LayoutId }: Layout): Promise<void> {
    const registers = this.state.Store?.Registers.filter(({ RegisterLayouts }) => RegisterLayouts.includes(LayoutId));
    for (const register of registers ?? []) {
      // Builds a new list and leaves the register's own to `changeRegister`: deleting `b` from `a,
      // b, c` hands over `a, c`.
      const RegisterLayouts = register.RegisterLayouts.filter((id) => id !== LayoutId);
      await this.#registers.changeRegister(register, { RegisterLayouts });
    }
  }
}
