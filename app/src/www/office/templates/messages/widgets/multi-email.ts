/*
 * Splits the comma-separated input into entries once, lets each be edited or removed, and joins
 * the accepted addresses for the output. An entry keeps its field text apart from its accepted
 * address, so a refused text stays on screen while the emitted list leaves it out.
 */
import { Component, inject, input, type OnInit, output } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';

interface Entry {
  typed: string;
  /** What was typed, once it has passed the check. */
  address: string;
}

/** Edits a comma-separated list of e-mail addresses, one field for each. */
@Component({
  selector: 'multi-email',
  imports: [KIT],
  templateUrl: './multi-email.html',
  host: { class: 'stack' },
})
export class MultiEmail implements OnInit {
  /** Read once. */
  readonly multiEmail = input<string | null>();
  readonly placeholder = input('');
  readonly multiEmailChange = output<string>();

  protected readonly emailPattern = inject(StateProvider).emailPattern;
  protected entries: Entry[] = [];
  readonly #toasts = inject(ToastProvider);

  ngOnInit(): void {
    // Splitting an empty string gives one empty part, so a missing list still shows one blank
    // field. Stored addresses are taken over without the check.
    this.entries = (this.multiEmail() ?? '').split(',').map((text) => ({ typed: text.trim(), address: text.trim() }));
  }

  protected addEmail(): void {
    this.entries.push({ typed: '', address: '' });
  }

  protected deleteEmail(entry: Entry): void {
    // Compares objects, not texts, so of two equal addresses only the chosen one goes.
    this.entries = this.entries.filter((other) => other !== entry);
    this.#emit();
  }

  protected emailChanged(entry: Entry): void {
    const typed = entry.typed.trim();
    // A blank field ends up without an address whatever the pattern says, and so brings up the
    // message too.
    entry.address = this.#validate(typed) ? typed : '';
    if (!entry.address) this.#toasts.toastError('Invalid email address.');
    this.#emit();
  }

  #validate(address: string): boolean {
    return this.emailPattern.test(address);
  }

  #emit(): void {
    this.multiEmailChange.emit(this.entries.flatMap(({ address }) => address || []).join(','));
  }
}
