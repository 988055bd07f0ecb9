/*
 * Frames the print template editors with tabs and offers a test print. The address decides which
 * tab is active: openTab only navigates, and the finished navigation then sets activeTab, so links
 * and the back button keep the tabs right as well. A test print asks for a transaction number,
 * looks the transaction up and prints it with the selected template.
 */
import { Component, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { PrintTemplate } from '@model/templates/print-template';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { firstValueFrom } from 'rxjs';
import { EditorTabs } from '../messages/common/editor-tabs';
import { TemplatesFrame } from '../messages/common/templates-frame';
import { PrintTemplateSettingsService } from './print-template-settings-service';

/** The layouts of receipts, labels and reports, with a test print. */
@Component({
  selector: 'print-templates-settings',
  imports: [EditorTabs, KIT, RouterOutlet, TemplatesFrame],
  templateUrl: './print-templates-settings.html',
  host: { class: 'page' },
})
export class PrintTemplatesComponent {
  protected readonly state = inject(StateProvider);
  protected readonly templates = inject(PrintTemplateSettingsService);
  /**
   * The labels also serve as keys: openTab finds the link again by its label, so no two tabs may
   * share one.
   */
  protected readonly tabLabels = computed(() => this.templates.tabLinks().map(({ label }) => label));
  readonly #busy = inject(Busy);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #history = inject(TransactionHistoryService);
  readonly #log = inject(LogProvider);
  readonly #printer = inject(PrintServiceProvider);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  /**
   * The last number entered, offered again in the next dialog while this page lives.
   */
  #testTransactionId = '';

  constructor() {
    // takeUntilDestroyed without an argument works only in an injection context such as the
    // constructor. It ends the subscription with the page, as the router outlives it.
    this.#router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // The address after redirects is the one really shown; the requested one may differ.
      if (event instanceof NavigationEnd) this.#setActiveLinkIndex(event.urlAfterRedirects);
    });
  }

  protected openTab(chosen: string): void {
    const tab = this.templates.tabLinks().find(({ label }) => label === chosen);
    // An unknown label is ignored.
    if (tab) void this.#router.navigateByUrl(tab.link);
  }

  #setActiveLinkIndex(url: string): void {
    // The slash matters: /printtemplates/edit/7 does not contain '/template', but
    // /printtemplates/edit/7/template does.
    this.templates.activeTab.set(url.includes('/template') ? 'Template' : 'General');
  }

  /** Prints with the stored template, so without the General tab's unsaved changes. */
  protected async printTestPage(): Promise<void> {
    // Read before the dialog opens, so the print uses the template that was selected at the press.
    const template = this.templates.selected();
    const number = await firstValueFrom(
      this.#entryForm.showDialog('Print transaction', 'Transaction no', 'text', '', '', this.#testTransactionId),
    );
    // Leaves before the number is stored, so an empty answer does not erase the remembered one.
    if (!number || !template) return;
    // Kept before the lookup, so a mistyped number can be corrected in the next dialog.
    this.#testTransactionId = number;
    await this.#printer.atPress(() => this.#printOrder(number, template));
  }

  async #printOrder(number: string, template: PrintTemplate): Promise<void> {
    // Takes the first match. Both a lookup without a result and an empty list leave this
    // undefined.
    const found = (await this.#busy.during(this.#history.getTransactionByTransactionNumber(number)))?.at(0);
    if (found) {
      this.#log.log(['Printing transaction: ', found]);
      // The row found is filled into a transaction from the factory, and that object is what gets
      // printed.
      await this.#printer.printTransaction(filled(this.#factory.createTransaction(), found), template);
    } else if (this.#history.getTransactionNumber(number)) {
      // The lookup itself reports a number that it cannot read.
      this.#toasts.toastError('Cannot find the transaction');
    }
  }
}
