import type { SystemPrinter } from '@core/desktop/desktop-channel';
import type { ShellHost } from '../host/shell-host';
import { DRAWER_PULSE, renderJob } from './esc-pos';
import type { JobLine } from './job-line';
import { sendOverTcp } from './tcp';

/** The window is held while it waits for a printer, so every step has this limit. */
const TIMEOUT_MS = 5000;

/** Every other printer interface is a network address. */
const BY_DISPLAY_NAME = 0;
const BY_QUEUE_NAME = 1;

export interface PrinterTarget {
  printerName: string;
  printerInterface: number;
}

/** True when the job was sent; the system's printers when none has the given display name. */
type JobResult = true | SystemPrinter[];

function withTimeLimit<T>(work: Promise<T>, failure: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(failure)), TIMEOUT_MS);
    work.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}

/** The receipt-printer driver. EPSON and STAR printers take the same bytes, so it needs no printer type. */
export class Printer {
  constructor(private readonly host: Pick<ShellHost, 'createWindow' | 'spool' | 'log'>) {}

  print(target: PrinterTarget, lines: JobLine[], poundMode = 0): Promise<JobResult> {
    const onTextLeftOut = (error: unknown) => this.host.log('A line is printed without its text.', error);
    return this.send(target, renderJob(lines, { poundMode, onTextLeftOut }));
  }

  openDrawer(target: PrinterTarget): Promise<JobResult> {
    return this.send(target, DRAWER_PULSE);
  }

  /** The host lists printers only through a window. */
  async getPrinters(): Promise<SystemPrinter[]> {
    const window = this.host.createWindow({ width: 800, height: 600, shown: false, framed: false });
    try {
      window.load('about:blank');
      return await withTimeLimit(window.listPrinters(), 'The system did not list its printers in time.');
    } finally {
      window.close();
    }
  }

  private async send({ printerName, printerInterface }: PrinterTarget, bytes: Uint8Array): Promise<JobResult> {
    if (printerInterface === BY_DISPLAY_NAME) {
      const printers = await this.getPrinters();
      const match = printers.find(({ displayName }) => displayName === printerName);
      if (!match) return printers;
      await this.host.spool(match.name, bytes, TIMEOUT_MS);
    } else if (printerInterface === BY_QUEUE_NAME) {
      await this.host.spool(printerName, bytes, TIMEOUT_MS);
    } else {
      await sendOverTcp(printerName, bytes, TIMEOUT_MS);
    }
    return true;
  }
}
