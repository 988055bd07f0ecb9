import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { buffer } from 'node:stream/consumers';

/** Bytes as "1B 40". */
export function hex(bytes: Iterable<number>): string {
  return Array.from(bytes, (byte) => byte.toString(16).toUpperCase().padStart(2, '0')).join(' ');
}

/** A network printer that keeps what it is sent: one job for each connection. */
export class PrinterListener {
  /** "127.0.0.1:port", as a template's printer name. */
  address = '';
  readonly jobs: Buffer[] = [];
  readonly #server = createServer((socket) => void buffer(socket).then((job) => this.jobs.push(job)));

  static async start(): Promise<PrinterListener> {
    const printer = new PrinterListener();
    await once(printer.#server.listen(0, '127.0.0.1'), 'listening');
    printer.address = `127.0.0.1:${(printer.#server.address() as AddressInfo).port}`;
    return printer;
  }

  hexJobs = (): string[] => this.jobs.map(hex);

  /** Each job with one character for each byte, commands included. */
  textJobs = (): string[] => this.jobs.map((job) => job.toString('latin1'));

  async switchOff(): Promise<void> {
    if (this.#server.listening) await once(this.#server.close(), 'close');
  }
}
