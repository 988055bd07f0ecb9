import { computed, inject, InjectionToken } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Company } from '@model/company/company';

/** A reseller's clients. Only the portal provides it. */
export const CLIENT_COMPANIES = new InjectionToken<() => readonly Company[]>('CLIENT_COMPANIES');

/** What the reader may see of the staff. In the portal there is no store user, and so no role to hold anything back. */
export function injectStaffRights() {
  const state = inject(StateProvider);
  const isPortal = !!inject(CLIENT_COMPANIES, { optional: true });
  return computed(() => ({
    canViewWages: isPortal || !!state.currentStoreUser?.Role.canViewWages,
    canViewOthersReport: isPortal || !!state.currentStoreUser?.Role.canViewOthersReport,
  }));
}
