import type { Provider } from '@angular/core';

/**
 * The transaction services of which each route table gets its own instance. A service that keeps nothing for one
 * area, or that a dialog injects, is provided in the root instead.
 */
export const TRANSACTION_PROVIDERS: Provider[] = [];
