import { booleanAttribute, computed, Directive, inject, input } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';

/** Out of reach while offline. It keeps its place, so that nothing moves under a thumb when the line drops or returns. */
@Directive({
  selector: '[needsLine]',
  host: { '[inert]': 'isOff()', '[style.opacity]': 'isOff() ? 0.38 : null' },
})
export class NeedsLine {
  readonly needsLine = input(true, { transform: booleanAttribute });

  readonly #connection = inject(ConnectionStatusProvider);
  protected readonly isOff = computed(() => this.needsLine() && !this.#connection.IsOnline);
}
