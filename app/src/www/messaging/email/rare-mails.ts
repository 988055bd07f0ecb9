import { inject, Injectable, Injector } from '@angular/core';
import type { EmailServiceProvider } from './email-service-provider';

/** For what runs from the start on and hardly ever has a mail to send: the code of the mails is fetched with the first. */
@Injectable({ providedIn: 'root' })
export class RareMails {
  readonly #injector = inject(Injector);

  async send(write: (mails: EmailServiceProvider) => void): Promise<void> {
    // Without a connection, the mail could not be sent either.
    const code = await import('./email-service-provider').catch(() => undefined);
    if (code) write(this.#injector.get(code.EmailServiceProvider));
  }
}
