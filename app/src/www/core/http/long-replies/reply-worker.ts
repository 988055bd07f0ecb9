/*
 * Fetches what the page asks for and posts back each chunk with the marks of its rows, then the
 * status. A refused request sends its status without chunks, and whatever throws on the way goes
 * out as `failed`.
 */
import { type Mark, ReplyScanner } from './reply-scanner';

export interface WorkerRequest {
  url: string;
  init: RequestInit;
}

/** Any number of chunks, then how the request ended. */
export type WorkerMessage =
  | { kind: 'chunk'; chunk: Uint8Array; marks: Mark[] }
  | { kind: 'answered'; status: number; statusText: string }
  | { kind: 'failed'; error: unknown };

function tell(message: WorkerMessage, transfer: Transferable[] = []): void {
  postMessage(message, { transfer });
}

async function send({ url, init }: WorkerRequest): Promise<void> {
  const { ok, status, statusText, headers, body } = await fetch(url, init);
  // A guest network's page must not pass for a sign of life.
  if (ok && headers.get('Content-Type')?.includes('html')) throw new Error('A foreign page');
  // One scanner for the whole reply, as a string or a list may run on into the next chunk.
  const scanner = new ReplyScanner();
  const chunks = ok ? body?.getReader() : undefined;
  for (let next = await chunks?.read(); next?.value; next = await chunks?.read()) {
    const chunk = next.value;
    // The scan must come before the transfer, which detaches the buffer on this side.
    tell({ kind: 'chunk', chunk, marks: scanner.scan(chunk) }, [chunk.buffer]);
  }
  tell({ kind: 'answered', status, statusText });
}

addEventListener('message', ({ data }: MessageEvent<WorkerRequest>) => {
  send(data).catch((error: unknown) => tell({ kind: 'failed', error }));
});
