/*
 * Offers a choice of printers when the configured one was not found, and afterwards asks whether
 * to store the chosen one. `offer` hands the choice to the caller's callback. After that try the
 * caller starts one of the two questions, which wait on a shared timer so that a later print can
 * still cancel them. A yes saves the template, or the register together with its drawer actions,
 * and success is reported after the save has worked.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ActionType } from '@model/templates/action-type';
import type { PrintTemplate } from '@model/templates/print-template';
import { RecordWriter } from '@shared/records/record-writer';
import { RegisterOffer } from '@shared/records/register-offer';
import { firstValueFrom, type Subscription, timer } from 'rxjs';
import type { PrinterChoice } from './printer-selector/printer-selector';

/** Long enough for the user to look at the printer. */
const QUESTION_DELAY_MS = 4000;

const PRINT_TEXTS = {
  title: 'Did it print?',
  question: 'If the print has been successfull, would you like to update your "Print template" to use the new printer?',
  yes: 'Yes, update "Print template"',
  saved: 'Print template updated successfully',
};

const DRAWER_TEXTS = {
  title: 'Drawer opened?',
  question: 'If the drawer has opened successfully, would you like to update your "Register" to use the new printer?',
  yes: 'Yes, update "Register settings"',
  saved: 'Register updated successfully',
};

type Texts = typeof PRINT_TEXTS;
/** Gives nothing when it failed, which it has then told the user. */
type Save = () => Promise<object | undefined>;

/** Lets the user try another printer when the configured one is missing, and then keep it. */
@Injectable({ providedIn: 'root' })
export class MissingPrinter {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #registerOffer = inject(RegisterOffer);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);
  #pendingQuestion?: Subscription;

  /**
   * The selector is loaded when it is first needed. A dialog closed without a printer name, or
   * with an empty one, ends here and nothing is tried.
   */
  async offer(choice: PrinterChoice, tryPrinter: (displayName: string) => void): Promise<void> {
    const { PrinterSelector } = await import('./printer-selector/printer-selector');
    const dialog = this.#dialogProvider.openFullScreenNarrow(PrinterSelector, { data: choice });
    const chosen = await firstValueFrom(dialog.afterClosed());
    if (typeof chosen === 'string' && chosen) tryPrinter(chosen);
  }

  askToKeepPrinter(template: PrintTemplate, PrinterName: string): void {
    // The template is opened for saving inside the callback, thus after the user's yes and not
    // when the question is planned.
    this.#askLater(PRINT_TEXTS, () => this.#writer.save(this.#writer.open(template), { changes: { PrinterName } }));
  }

  askToKeepDrawerPrinter(missing: string, chosen: string): void {
    this.#askLater(DRAWER_TEXTS, async () => {
      // Read when the user answers, which may be long after the try. Without a register nothing is
      // saved and no success is shown.
      const register = this.#stateProvider.currentRegister;
      if (!register) return undefined;
      const saved = await this.#registerOffer.changeRegister(register, { CashDrawerConnectedToPrinter: chosen });
      // The register goes first. If an action then fails to save, the register keeps the new
      // printer, but the success message stays away.
      return saved && (await this.#keepInActions(missing, chosen)) ? saved : undefined;
    });
  }

  /** An action that opens the drawer after a sale names the printer by itself. */
  async #keepInActions(missing: string, PrinterName: string): Promise<boolean> {
    // Actions that name some other printer are left alone. With no match the loop does not run and
    // the result is true.
    const opening = this.#stateProvider.Store?.Actions.filter(
      ({ Type, ActionExtraData: options }) => Type === ActionType.OPENDRAWER && options.PrinterName === missing,
    );
    for (const action of opening ?? []) {
      const copy = this.#writer.open(action);
      copy.ActionExtraData.PrinterName = PrinterName;
      if (!(await this.#writer.save(copy))) return false;
    }
    return true;
  }

  /** Only the latest try asks. A question that is already on the screen stays. */
  cancelQuestion(): void {
    // Once the timer has fired, unsubscribing has no effect, which is why an open question stays.
    this.#pendingQuestion?.unsubscribe();
  }

  #askLater(texts: Texts, save: Save): void {
    // This replaces the stored subscription without ending the earlier one, so cancelQuestion has
    // to come first where a question may still be waiting.
    this.#pendingQuestion = timer(QUESTION_DELAY_MS).subscribe(() => void this.#ask(texts, save));
  }

  async #ask({ title, question, yes, saved }: Texts, save: Save): Promise<void> {
    if ((await this.#dialogProvider.confirm({ title, text: question, yes })) && (await save()))
      this.#toastProvider.toast(saved);
  }
}
