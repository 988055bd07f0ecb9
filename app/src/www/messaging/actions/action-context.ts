import { computed, inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { comeUnasked } from '@core/device/double-tap-guard';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Action } from '@model/templates/action';
import { environment } from '@www/environments/environment';
import { concat, first, type Observable, of, switchMap, tap, timer } from 'rxjs';

const PIN_PAD = '/pin';
/** By then the PIN pad has come up. */
const LOCKING_MS = 500;

/** What every kind of run needs for an action: its template as the store holds it now, its question and its reports. */
@Injectable({ providedIn: 'root' })
export class ActionContext {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  /** Whether somebody has the counter, on a page that stays. */
  readonly #isAtWork = computed(() => !this.#router.currentNavigation() && !this.#router.url.endsWith(PIN_PAD));
  readonly #workGoesOn = toObservable(this.#isAtWork);

  printTemplate({ RecipientId }: Action) {
    return this.#stateProvider.Store?.PrintTemplates.find((row) => row.PrintTemplateId === RecipientId);
  }

  emailTemplate({ RecipientId }: Action) {
    return this.#stateProvider.Store?.EmailTemplates.find((row) => row.EmailTemplateId === RecipientId);
  }

  textTemplate({ RecipientId }: Action) {
    return this.#stateProvider.Store?.TextMessageTemplates.find((row) => row.TextMessageTemplateId === RecipientId);
  }

  requestTemplate({ RecipientId }: Action) {
    return this.#stateProvider.Store?.HttpRequestTemplates.find((row) => row.HttpRequestTemplateId === RecipientId);
  }

  /** The lock closes the question without an answer, so whoever has the counter next is asked again. */
  confirm(action: Action): Observable<boolean> {
    const { Confirmation, Name } = action;
    if (!Confirmation) return of(true);
    // The question is for the staff, and a customer at the kiosk cannot answer for them.
    if (!this.#stateProvider.isWithStaff) return of(false);
    const text = `Are you sure you want to proceed with "${escapeHtml(Name)}"?`;
    const storeId = this.#stateProvider.Store?.StoreId;
    return concat(of(this.#isAtWork()), this.#workGoesOn).pipe(
      first(Boolean),
      tap(comeUnasked),
      switchMap(() => this.#dialogProvider.showYesNo(`Confirm "${Name}"`, text)),
      switchMap((answer) => {
        const isOpen = answer === undefined && !!storeId && this.#stateProvider.Store?.StoreId === storeId;
        return isOpen ? timer(LOCKING_MS).pipe(switchMap(() => this.confirm(action))) : of(!!answer);
      }),
    );
  }

  /** Success is told only for a request that left. */
  async sendRequest(action: Action, send: () => Promise<boolean>, silent = false): Promise<void> {
    if (!this.requestTemplate(action)) {
      this.reportSkipped(
        `Automated API request skipped: template ${action.RecipientId} no longer exists.`,
        'An automated API request was skipped: its template no longer exists. Check the register actions.',
        silent,
      );
    } else if ((await send()) && environment.isDesktopApp) {
      this.#toastProvider.toast(`${action.Name} processed successfully.`);
    }
  }

  reportSkipped(logLine: string, notice: string, silent: boolean): void {
    this.#logProvider.log(logLine);
    if (!silent) this.#toastProvider.toastError(notice);
  }

  reportFailure(what: string, { Name }: Action, error: unknown): void {
    this.#toastProvider.toastError(`The automated ${what} "${Name}" failed. See the console for details.`);
    console.error(error);
  }
}
