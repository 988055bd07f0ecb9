/*
 * Guards an action with a mailed code. `send` has the mail sent and keeps the id from the reply,
 * and `confirm` returns that id with the code the user typed. `requestSubmitted` tells which of
 * the two steps is due. The caller supplies the paths and the failure texts, and must create the
 * object in an injection context.
 */
import { inject, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';

interface Reply {
  message?: string;
  urlId?: string;
  error?: string;
}

interface Action {
  sendPath: string;
  confirmPath: string;
  notSent: string;
  notConfirmed: string;
}

/** The two steps of what cannot be undone: a code is mailed to the account's founder, and is then typed in. */
export class MailedCode {
  readonly requestSubmitted = signal(false);
  readonly code = signal('');

  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #action: Action;
  #urlId = '';

  constructor(action: Action) {
    this.#action = action;
  }

  async send(): Promise<void> {
    const query = toQuery({ storeId: this.#state.Store?.StoreId });
    const reply = await this.#busy.during(this.#http.get<Reply>(this.#action.sendPath, query));
    // Success is known by this exact text. Otherwise the id and code of an earlier request stay as
    // they were.
    if (reply?.message !== 'Email sent') return void this.#toasts.toastError(this.#action.notSent);
    this.#urlId = reply.urlId ?? '';
    // A code typed for an earlier mail does not belong to the new id.
    this.code.set('');
    this.requestSubmitted.set(true);
  }

  /** The back-end's reply once it has acted. A failure is shown here. */
  async confirm(): Promise<Reply | undefined> {
    const path = `${this.#action.confirmPath}?${toQuery({ urlId: this.#urlId, code: this.code() })}`;
    const outcome = await this.#busy.during(this.#http.send<Reply>({ method: 'GET', path, waitsForAnswer: true }));
    // An answer with an empty reply counts as a failure too.
    if (outcome?.kind === 'answered' && outcome.reply) return outcome.reply;

    const error = outcome?.reply?.error;
    this.#toasts.toastError(error ?? this.#action.notConfirmed);
    // An expired code cannot be tried again, so the user goes back to the first step. After other
    // errors the code can be corrected and sent once more.
    if (error?.includes('expired')) this.requestSubmitted.set(false);
    return undefined;
  }
}
