import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { ModelBase } from '@core/storage/model-base';
import { ModelFactory } from '@model/model-factory';
import type { PrintTemplate } from '@model/templates/print-template';
import { filter, finalize, firstValueFrom, type Subscription, timer } from 'rxjs';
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

interface Updatable {
  updateFrom(saved: object): void;
}

/** Lets the user try another printer when the configured one is missing, and then keep it. */
@Injectable({ providedIn: 'root' })
export class MissingPrinter {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  #pendingQuestion?: Subscription;

  async offer(choice: PrinterChoice, tryPrinter: (displayName: string) => void): Promise<void> {
    const { PrinterSelector } = await import('./printer-selector/printer-selector');
    const dialog = this.#dialogProvider.openFullScreenNarrow(PrinterSelector, { data: choice });
    const chosen = await firstValueFrom(dialog.afterClosed());
    if (typeof chosen === 'string' && chosen) tryPrinter(chosen);
  }

  /** `copy` is the template with the printer that was just tried. */
  askToKeepTemplate(copy: PrintTemplate): void {
    this.#askLater(PRINT_TEXTS, () => {
      const held = this.#stateProvider.Store?.PrintTemplates.find(
        (own) => own.PrintTemplateId === copy.PrintTemplateId,
      );
      this.#save(copy, held, PRINT_TEXTS.saved);
    });
  }

  askToKeepDrawerPrinter(printerName: string): void {
    this.#askLater(DRAWER_TEXTS, () => {
      const register = this.#stateProvider.currentRegister;
      if (!register) return;
      const copy = this.#modelFactory.createRegister();
      copy.updateFrom(register);
      copy.CashDrawerConnectedToPrinter = printerName;
      this.#save(copy, register, DRAWER_TEXTS.saved);
    });
  }

  /** Only the latest try asks. A question that is already on the screen stays. */
  cancelQuestion(): void {
    this.#pendingQuestion?.unsubscribe();
  }

  #askLater({ title, question, yes }: typeof PRINT_TEXTS, onYes: () => void): void {
    this.#pendingQuestion = timer(QUESTION_DELAY_MS).subscribe(() => {
      this.#dialogProvider.showYesNo(title, question, yes, 'Cancel').pipe(filter(Boolean)).subscribe(onYes);
    });
  }

  #save(copy: ModelBase, held: Updatable | undefined, confirmation: string): void {
    this.#stateProvider.IsBusy = true;
    copy
      .save()
      .pipe(finalize(() => (this.#stateProvider.IsBusy = false)))
      .subscribe((saved) => {
        if (!saved || !held) return;
        held.updateFrom(saved);
        this.#toastProvider.toast(confirmation);
      });
  }
}
