export interface RealtimeMessage {
  functionId: string;
  /** JSON text, or empty. */
  payload: string;
}

type Listener = (message: RealtimeMessage) => void;

/** Each company's one realtime document: a write replaces it and reaches whoever is listening. */
export class RealtimeHub {
  readonly #documents = new Map<string, RealtimeMessage>();
  readonly #listeners = new Map<string, Set<Listener>>();

  document(companyId: string): RealtimeMessage | null {
    return this.#documents.get(companyId) ?? null;
  }

  write(companyId: string, message: RealtimeMessage): void {
    this.#documents.set(companyId, message);
    for (const listener of this.#listeners.get(companyId) ?? []) listener(message);
  }

  /** Returns the way to stop listening. */
  listen(companyId: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(companyId) ?? new Set();
    this.#listeners.set(companyId, listeners.add(listener));
    return () => listeners.delete(listener);
  }
}
