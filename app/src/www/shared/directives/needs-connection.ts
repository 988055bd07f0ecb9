import { booleanAttribute, computed, Directive, inject, input } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';

/** Out of reach while offline. It keeps its place, so that nothing moves under a thumb when the connection drops or returns. */
@Directive({
  selector: '[needsConnection]',
  host: { '[inert]': 'isOff()', '[style.opacity]': 'isOff() ? 0.38 : null' },
})
export class NeedsConnection {
  readonly needsConnection = input(true, { transform: booleanAttribute });

  readonly #connection = inject(ConnectionStatusProvider);
  protected readonly isOff = computed(() => this.needsConnection() && !this.#connection.IsOnline);
}
