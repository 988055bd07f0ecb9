import { ReplySplitter } from './reply-splitter';

export interface WorkerRequest {
  url: string;
  init: RequestInit;
}

export interface WorkerAnswer {
  kind: 'answered';
  frame: string;
  status: number;
  statusText: string;
}

/** Any number of `rows`, then how the request ended. */
export type WorkerMessage =
  WorkerAnswer | { kind: 'rows'; list: number; rows: string } | { kind: 'failed'; error: unknown };

/** Browsers take a hundred times as long to allocate texts of 128 kB and more. */
const PIECE_BYTES = 64 * 1024;

function tell(message: WorkerMessage): void {
  postMessage(message);
}

async function send({ url, init }: WorkerRequest): Promise<void> {
  const { ok, status, statusText, body } = await fetch(url, init);
  const reply = new ReplySplitter((list, rows) => tell({ kind: 'rows', list, rows }));
  const chunks = ok ? body?.getReader() : undefined;
  for (let chunk = await chunks?.read(); chunk?.value; chunk = await chunks?.read()) {
    for (let start = 0; start < chunk.value.length; start += PIECE_BYTES)
      reply.read(chunk.value.subarray(start, start + PIECE_BYTES));
  }
  tell({ kind: 'answered', frame: reply.end(), status, statusText });
}

addEventListener('message', ({ data }: MessageEvent<WorkerRequest>) => {
  send(data).catch((error: unknown) => tell({ kind: 'failed', error }));
});
