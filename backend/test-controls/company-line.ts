import type { ServerResponse } from 'node:http';
import type { Fault, LoggedCall } from '../testing/controls-types';

const startsWith = (path: string, prefix = '') => path.toLowerCase().startsWith(prefix.toLowerCase());

/** The connection between one company's clients and the back-end: what passed over it, and what is wrong with it. */
export class CompanyLine {
  isDown = false;
  isSilent = false;
  readonly #calls: LoggedCall[] = [];
  readonly #streams = new Set<ServerResponse>();
  #faults: Fault[] = [];
  #held: (() => void)[] = [];

  /** Logs the call, and uses up the fault that it meets. */
  receive(call: LoggedCall): Fault | undefined {
    this.#calls.push(call);
    if (this.isDown) return { kind: 'cut' };
    if (this.isSilent) return { kind: 'swallow' };
    const fault = this.#faults.find(
      ({ path, method = call.method, times }) => times !== 0 && method === call.method && startsWith(call.path, path),
    );
    if (fault?.times) fault.times--;
    return fault;
  }

  calls(path: string): LoggedCall[] {
    return this.#calls.filter((call) => startsWith(call.path, path));
  }

  watchStream(stream: ServerResponse): void {
    this.#streams.add(stream);
    stream.on('close', () => this.#streams.delete(stream));
  }

  addFault(fault: Fault): void {
    this.#faults.push(fault);
  }

  released(fault: Fault): Promise<void> {
    // The hold may have been released while the call was being worked on.
    if (!this.#faults.includes(fault)) return Promise.resolve();
    return new Promise((resolve) => {
      this.#held.push(resolve);
      if (fault.forMs) setTimeout(resolve, fault.forMs);
    });
  }

  release(): void {
    this.#faults = this.#faults.filter((fault) => fault.kind !== 'hold');
    for (const send of this.#held.splice(0)) send();
  }

  goDown(): void {
    this.isDown = true;
    for (const stream of this.#streams) stream.destroy();
  }

  /** What is said meanwhile on the open streams comes late, as over any line that is interrupted. */
  goSilent(): void {
    this.isSilent = true;
    for (const stream of this.#streams) stream.cork();
  }

  comeBack(): void {
    this.isDown = this.isSilent = false;
    for (const stream of this.#streams) {
      // One uncorking too many would hold back all that follows.
      while (stream.writableCorked) stream.uncork();
      if (!stream.headersSent) stream.destroy();
    }
    this.#faults = [];
    this.release();
  }
}
