/*
 * Works out who gets a sale's message and tells the user when there is nobody. The template's
 * recipient type picks a lookup, each lookup yields a recipient or a refusal, and settle turns
 * that into plain text and shows the refusal unless the send is silent. What differs between mail
 * and texts comes in with the channel, and the customer's own lookup is passed in by the caller.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { User } from '@model/company/user';
import { RecipientType } from '@model/templates/recipient-type';
import { staffOf } from '@model/transaction/told';
import type { Transaction } from '@model/transaction/transaction';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { defer, map, type Observable, of } from 'rxjs';
import type { Lookup, StaffRecipient } from './recipient-rules';

interface AddressedTemplate {
  Name: string;
  RecipientType?: RecipientType;
  Recipient?: string;
}

/** How e-mail and text messages differ in finding their recipient. */
export interface Channel {
  userField: 'Email' | 'Phone';
  userWithout: string;
  /**
   * Keyed by the staff types, so a new one does not compile until it has its own refusal.
   */
  unallocated: Record<StaffRecipient, string>;
  prompt: { placeholder: string; pattern: string; request: string; nothingEntered: string };
}

/** Resolves the six recipient types of a transaction's message. */
@Injectable({ providedIn: 'root' })
export class RecipientFinder {
  readonly #entryFormDialogProvider = inject(EntryFormDialogProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);

  /** Emits once: the recipient, or empty text after a refusal. */
  find(
    channel: Channel,
    template: AddressedTemplate,
    transaction: Transaction,
    { customer, silent }: { customer: () => Lookup; silent: boolean },
  ): Observable<string> {
    // Deferred, so that the lookup, the toast and the dialog happen on subscription, and again
    // with each further one.
    return defer(() => {
      const type = template.RecipientType ?? RecipientType.Default;
      switch (type) {
        case RecipientType.Default:
          return of(this.settle(customer(), silent));
        case RecipientType.Custom:
          return of(this.settle(customRecipient(template), silent));
        case RecipientType.EnterOnUse:
          // The kiosk has no staff to ask.
          return this.#stateProvider.isWithStaff ? this.#ask(channel, template.Name) : of('');
        // Only the staff types are left here, which lets the compiler accept the type as a key
        // below.
        default:
          return of(this.settle(this.#staff(channel, transaction, type), silent));
      }
    });
  }

  settle({ recipient, refusal }: Lookup, silent = false): string {
    if (refusal && !silent) this.#toastProvider.toastError(refusal);
    return recipient ?? '';
  }

  user(userId: string | null | undefined): User | undefined {
    // Searches the current store's users only.
    return this.#stateProvider.Store?.StoreUsers.find(({ UserId }) => UserId === userId)?.User;
  }

  #staff(channel: Channel, transaction: Transaction, type: StaffRecipient): Lookup {
    // Nobody assigned and a user without an address are refused in different words. An id that is
    // unknown in this store counts as the second.
    const userId = staffOf(transaction)[type];
    if (!userId) return { refusal: channel.unallocated[type] };
    const recipient = this.user(userId)?.[channel.userField];
    return recipient ? { recipient } : { refusal: channel.userWithout };
  }

  #ask({ prompt }: Channel, name: string): Observable<string> {
    const { placeholder, pattern, request, nothingEntered } = prompt;
    const content = `${request} to send "${name}" to`;
    // The answer is settled without the silent flag, so an empty one is refused aloud even in a
    // silent send.
    return this.#entryFormDialogProvider
      .showDialog(`Send "${name}" to`, placeholder, 'string', pattern, request, '', '', '', content, 'send')
      .pipe(map((recipient) => this.settle(recipient ? { recipient } : { refusal: nothingEntered })));
  }
}

function customRecipient({ Name, Recipient }: AddressedTemplate): Lookup {
  return Recipient ? { recipient: Recipient } : { refusal: `"${Name}" has no recipient. Add one to the template.` };
}
