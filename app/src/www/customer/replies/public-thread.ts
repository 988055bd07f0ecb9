import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { BackendCall } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { firstValueFrom, interval } from 'rxjs';

const POLL_MS = 30_000;

/** These pages open with or without a session, and tell of a failure themselves. The token stays out of the log. */
export const PUBLIC_CALL = {
  withAuth: false,
  checkToken: false,
  reportFailure: false,
  logRequest: false,
} satisfies Partial<BackendCall>;
export const NOT_SENT = 'Your reply could not be sent. Please try again.';

interface PublicThreadMessage {
  /** 0 from the store, 1 from the customer. */
  direction: number;
  copy: string;
  dateSent: string;
}

interface PublicReplyThread {
  storeName: string;
  logoUrl?: string | null;
  canReply: boolean;
  messages?: PublicThreadMessage[];
  /** On the store's page only, as are the templates. */
  customerName?: string | null;
  templates?: { id: string; name: string }[];
}

interface PublicReplyResult {
  ok: boolean;
  error?: string;
}

/** The conversation that the token of the page's address names, kept fresh, and the one answer that it allows. */
export class PublicThread {
  readonly thread = signal<PublicReplyThread | undefined>(undefined);
  readonly loading = signal(true);
  readonly notFound = signal(false);
  readonly sending = signal(false);
  readonly #sent = signal(false);
  readonly canReply = computed(() => !!this.thread()?.canReply && !this.#sent());

  readonly #http = inject(HttpServiceProvider);
  readonly #token = encodeURIComponent(inject(ActivatedRoute).snapshot.paramMap.get('token') ?? '');
  readonly #controller: string;

  constructor(controller: 'TextReplies' | 'TextReplies/sr') {
    this.#controller = controller;
    void this.#open();
    interval(POLL_MS)
      .pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => void this.#load());
  }

  /** Gives the back-end's code for a refusal, empty text for a failure, and nothing when the message is answered. */
  async send(body: object): Promise<string | undefined> {
    this.sending.set(true);
    const path = `${this.#controller}/reply/${this.#token}`;
    const { reply } = await firstValueFrom(
      this.#http.send<PublicReplyResult>({ method: 'POST', path, body, ...PUBLIC_CALL }),
    );
    this.sending.set(false);
    if (!reply?.ok && reply?.error !== 'AlreadyReplied') return reply?.error ?? '';
    this.#sent.set(true);
    void this.#load();
    return undefined;
  }

  async #open(): Promise<void> {
    await this.#load();
    this.notFound.set(!this.thread());
    this.loading.set(false);
  }

  async #load(): Promise<void> {
    const path = `${this.#controller}/thread/${this.#token}`;
    const { kind, reply } = await firstValueFrom(
      this.#http.send<PublicReplyThread>({ method: 'GET', path, ...PUBLIC_CALL }),
    );
    if (kind === 'answered' && reply) this.thread.set(reply);
  }
}
