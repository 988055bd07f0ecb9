import type { Page, Request } from '@playwright/test';
import type { Daybook } from './daybook';
import type { Sighting } from './screen';

/** It outlives its page, which is replaced when the browser is started again. */
export class DeviceWindow {
  page!: Page;
  onCall: ((call: string) => void) | undefined;

  constructor(
    readonly name: string,
    protected readonly book: Daybook,
    /** What a reload, and a browser that was started again, opens. */
    protected address: string,
  ) {}

  show(page: Page): void {
    this.page = page;
    page.on('request', (request) => this.#noteRequest(request));
    page.on('dialog', (alert) => {
      this.write(`alert "${alert.message()}"`);
      alert.accept().catch(() => undefined);
    });
  }

  async load(): Promise<void> {
    await this.page.goto(this.address, { waitUntil: 'commit', timeout: 120_000 });
    this.noteDeath();
  }

  /** The page is gone, whatever it was doing. */
  noteDeath(): void {
    this.write('starts anew');
  }

  noteSighting({ text }: Sighting): void {
    this.write(`told "${text}"`);
  }

  write(what: string): void {
    this.book.write(this.name, what);
  }

  protected noteCall(call: string, _query: URLSearchParams): void {
    if (!call.startsWith('GET')) this.write(call);
  }

  #noteRequest(request: Request): void {
    if (!request.url().endsWith('/proxy/route')) return;
    const { method, url } = request.postDataJSON() as { method: string; url: string };
    const { pathname, searchParams } = new URL(url, request.url());
    const call = `${method} ${pathname.slice(1)}`;
    this.noteCall(call, searchParams);
    this.onCall?.(call);
  }
}
