/*
 * Tries the host bridge first, then the desktop channel, and falls back to a browser window, which
 * can print but cannot open a drawer. A desktop reply that lists printers leads to a question, and
 * its answer starts the same job again under another printer name. In a browser, atPress and the
 * window route share a queue: a press puts a window in before its work starts, and the print that
 * follows takes it out. Work that waits before it prints therefore has to run inside atPress.
 */
import { inject, Injectable } from '@angular/core';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import type { DesktopRequest, SystemPrinter } from '@core/desktop/desktop-channel';
import { detectDevice } from '@core/device/device-detector';
import { DeviceService } from '@core/device/device-service';
import { MobilePlugins, type PrinterPlugin } from '@core/device/mobile-plugins';
import { openAtPress } from '@core/device/open-at-press';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { ModelFactory } from '@model/model-factory';
import type { PrintLine } from '@model/templates/print-line';
import type { PrintTemplate } from '@model/templates/print-template';
import { PrinterType } from '@model/templates/printer-type';
import { AppDownloadNotice } from '@shared/notification/app-download-notice';
import { MissingPrinter } from './missing-printer';
import { USE_THE_APP } from './use-the-app';
import { printWeb } from './web-print';

/** The mobile host cannot print on the other types. */
const MOBILE_PLUGINS: Partial<Record<PrinterType, PrinterPlugin>> = {
  [PrinterType.Epson_Thermal]: 'EpsonPrinter',
  [PrinterType.Bixolon_SRP275_Impact]: 'BixolonPrinter',
};

const WINDOW = 'width=600';
const BLOCKED = 'The browser has blocked a print. Please allow pop-ups for this page.';

/** Takes finished jobs to the printer by the route that the host offers: mobile plug-in, desktop shell or browser. */
@Injectable({ providedIn: 'root' })
export class PrintTransport {
  readonly #desktopBridge = inject(DesktopBridge);
  readonly #deviceService = inject(DeviceService);
  readonly #logProvider = inject(LogProvider);
  readonly #missingPrinter = inject(MissingPrinter);
  readonly #mobilePlugins = inject(MobilePlugins);
  readonly #modelFactory = inject(ModelFactory);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  readonly #appDownloadNotice = inject(AppDownloadNotice);
  /** Opened at a press, and still without a print. */
  readonly #windows: Window[] = [];
  /**
   * Calls of atPress that are still running. When one ends, no more windows than this stay in the
   * queue.
   */
  #presses = 0;

  print(lines: PrintLine[], template: PrintTemplate): void {
    if (this.#deviceService.hasHostBridge) {
      const plugin = MOBILE_PLUGINS[template.PrinterType];
      // A type without a plug-in ends here, with no print and no message.
      if (plugin)
        this.#logOutcome(this.#mobilePlugins.print(plugin, printerOf(template), Utilities.getObjectCopy(lines)));
    } else if (this.#desktopBridge.channel) {
      this.#printOnDesktop(lines, template);
    } else {
      this.#printInWindow(lines, template);
      this.#appDownloadNotice.show(USE_THE_APP);
    }
  }

  /** For a print that has to wait for the back-end. A browser needs a window for it, which closes when nothing is printed. */
  async atPress(work: () => Promise<unknown>): Promise<void> {
    const isInBrowser = !this.#deviceService.hasHostBridge && !this.#desktopBridge.channel;
    // Has to come before the first await, because browsers tie pop-ups to the press itself. When
    // the window is refused, nothing joins the queue and the print tries to open one of its own.
    const opened = isInBrowser && openAtPress(WINDOW);
    if (opened) this.#windows.push(opened);
    this.#presses++;
    try {
      await work();
    } finally {
      // Each press still running may need one window, so that many stay and the rest close. With
      // two presses and two windows, a first press that printed nothing leaves a count of 1, and
      // splice(1) closes the second window. Had it printed, shift would have left one window and
      // splice(1) would find none to close. This also runs when the work fails.
      this.#presses--;
      // Nothing was printed in as many of them.
      for (const unused of this.#windows.splice(this.#presses)) unused.close();
    }
  }

  openDrawer(printerName: string, printerInterface: number, user = this.#stateProvider.currentStoreUser): void {
    // Without this right the call ends silently on every route.
    if (!user?.Role?.canOpenDrawer) return;

    if (this.#deviceService.hasHostBridge) {
      this.#logOutcome(this.#mobilePlugins.openDrawer(printerName));
    } else if (this.#desktopBridge.channel) {
      this.#openDrawerOnDesktop(printerName, printerInterface);
    } else {
      this.#toastProvider.toastError(`Cannot connect to the cash drawer connected to printer: ${printerName}`);
      this.#appDownloadNotice.show(USE_THE_APP);
    }
  }

  #printInWindow(lines: PrintLine[], template: PrintTemplate): void {
    const { currentStoreUser, isWithStaff } = this.#stateProvider;
    // Takes the window that has waited longest, or opens one now, which gives null when the
    // browser blocks it.
    const printWindow = this.#windows.shift() ?? window.open('', '_blank', WINDOW);
    // An iPad reads the window again for its print sheet. The customer at a kiosk would leave it there for the next one.
    const stays = isWithStaff && detectDevice().os === 'ios';
    if (printWindow) printWeb(printWindow, lines, template, stays);
    else if (currentStoreUser && isWithStaff) this.#toastProvider.toastError(BLOCKED);
  }

  #printOnDesktop(lines: PrintLine[], template: PrintTemplate): void {
    const printerName = printerOf(template);
    const [plainLines, extraData] = [Utilities.getObjectCopy(lines), Utilities.getObjectCopy(template.ExtraData)];
    const printers = this.#send({
      name: 'print',
      payload: [printerName, plainLines, template.PrinterInterface, extraData, template.PrinterType],
    });
    if (!printers) return;

    void this.#missingPrinter.offer({ printers, printerName, isPrint: true }, (PrinterName) => {
      // The choice goes into a copy, so the retry uses it while the caller's template still names
      // its own printer.
      const copy = this.#modelFactory.createPrintTemplate();
      copy.updateFrom(template);
      copy.PrinterName = PrinterName;
      // Takes the whole route again, so a second missing printer brings the question back. It runs
      // before askToKeepPrinter because handling its reply calls cancelQuestion, which would
      // otherwise come after the new question.
      this.print(lines, copy);
      this.#missingPrinter.askToKeepPrinter(template, PrinterName);
    });
  }

  #openDrawerOnDesktop(printerName: string, printerInterface: number): void {
    const printers = this.#send({ name: 'openDrawer', payload: [printerName, printerInterface] });
    if (!printers) return;

    void this.#missingPrinter.offer({ printers, printerName, isPrint: false }, (chosen) => {
      // The user is left out, so the right is checked again for whoever is current when the choice
      // is made.
      this.openDrawer(chosen, printerInterface);
      this.#missingPrinter.askToKeepDrawerPrinter(printerName, chosen);
    });
  }

  /**
   * Both requests carry the printer's name first in their payload, so payload[0] serves the error
   * message for either.
   */
  #send(request: Extract<DesktopRequest, { name: 'print' | 'openDrawer' }>): SystemPrinter[] | undefined {
    return this.#processPrintResult(this.#desktopBridge.channel?.sendSync(request), request.payload[0]);
  }

  /** Gives the printers to choose from when the named one is missing. */
  #processPrintResult(reply: unknown, printerName: string): SystemPrinter[] | undefined {
    // Any new reply ends an earlier question, even when the new job succeeded.
    this.#missingPrinter.cancelQuestion();
    this.#logProvider.log(reply);
    // A customer at the kiosk must not choose the store's printer.
    if (Array.isArray(reply) && reply.length > 0 && this.#stateProvider.isWithStaff) return reply as SystemPrinter[];

    // A list that gets this far is empty or came at a kiosk, and counts as a failure. So does a
    // text with "error" in any case, such as "Printer ERROR". Other replies are only logged.
    const hasFailed = Array.isArray(reply) || (typeof reply === 'string' && /error/i.test(reply));
    if (hasFailed) this.#toastProvider.toastError(`Error trying to print from "${printerName}" printer.`);
    return undefined;
  }

  /**
   * Callers do not wait for the plug-in. Handling the rejection here keeps it from becoming an
   * unhandled one.
   */
  #logOutcome(work: Promise<unknown>): void {
    work.then(
      (result) => this.#logProvider.log(result),
      (failure) => this.#logProvider.log(failure instanceof Error ? failure.message : failure),
    );
  }
}

function printerOf(template: PrintTemplate): string {
  return template.PrinterName ?? '';
}
