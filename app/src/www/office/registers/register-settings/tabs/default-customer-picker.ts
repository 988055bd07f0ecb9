/*
 * Lets the user pick or remove a register's default customer. The register holds the truth: each
 * action changes it first and then copies its state into the signals on show. The customer's
 * record is loaded separately from the id, so the view is refreshed once before loading and again
 * after it. Picking goes through a finder dialog that closes with the chosen contact.
 */
import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { outputToObservable } from '@angular/core/rxjs-interop';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Register } from '@model/register/register';
import { Finder } from '@shared/finder/finder';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { RegisterSettingsService } from '../register-settings-service';

/** Chooses the customer that the register's new sales start with. */
@Component({
  selector: 'default-customer-picker',
  imports: [KIT],
  templateUrl: './default-customer-picker.html',
  host: { class: 'stack tight' },
})
export class DefaultCustomerPicker {
  readonly register = input.required<Register>();

  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #registers = inject(RegisterSettingsService);
  protected readonly isTicked = signal(false);
  /** The name is missing until the customer is loaded, and when they cannot be found. */
  protected readonly chosen = signal<{ name?: string } | null>(null);

  constructor() {
    effect(() => {
      const register = this.register();
      // Only a change of register should start a load. Signals read in here would otherwise become
      // triggers of the effect too.
      untracked(() => {
        this.#show();
        // The refresh reads the register that is current when loading ends, so a late answer for
        // an earlier one cannot put its customer on show.
        void this.#registers.loadDefaultCustomer(register).then(() => this.#show());
      });
    });
  }

  protected async selectDefaultCustomer(): Promise<void> {
    // Taken before the wait, so the choice goes to the register for which the finder was opened.
    const register = this.register();
    // Ticked while the finder is open, so that setting it to false after a cancelled search is a
    // real change and unticks the box.
    this.isTicked.set(true);
    const contact = await this.#findCustomer();
    if (contact) register.DefaultCustomer = filled(this.#factory.createContact(), contact);
    // A pick replaces the id. After a cancelled search an existing id stays, and a register that
    // had none gets null.
    register.DefaultCustomerId = contact?.ContactId ?? register.DefaultCustomerId ?? null;
    this.#show();
  }

  protected removeDefaultCustomer(): void {
    Object.assign(this.register(), { DefaultCustomer: null, DefaultCustomerId: null });
    this.#show();
  }

  #findCustomer(): Promise<Contact | undefined> {
    const finder = this.#dialogs.openDialog<Finder, Contact>(Finder, { ariaLabel: 'Add default customer' });
    finder.componentRef?.setInput('searchPlaceholderText', 'Search for default customer');
    finder.componentRef?.setInput('label', 'Add default customer');
    finder.componentRef?.setInput('canSearchByCustomer', true);
    // The finder only reports a selection, so closing it with the contact is done here, and that
    // contact becomes the dialog's result.
    outputToObservable(finder.componentInstance.onContactSelected).subscribe((contact) => finder.close(contact));
    return firstValueFrom(finder.beforeClosed());
  }

  #show(): void {
    const { DefaultCustomerId, DefaultCustomer } = this.register();
    // The tick follows the id and not the loaded customer, so it is right even while the name is
    // missing.
    this.isTicked.set(!!DefaultCustomerId);
    this.chosen.set(DefaultCustomerId ? { name: DefaultCustomer?.DisplayName } : null);
  }
}
