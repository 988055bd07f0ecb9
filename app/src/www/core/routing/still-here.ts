import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';

/**
 * For a page that leads on by itself once a reply has come: call it in a field or a constructor. The function that it
 * gives waits for a navigation that is under way, as to a page whose code is still loading, and tells whether the user
 * has stayed.
 */
export function stillHere(): () => Promise<boolean> {
  const page = inject(DestroyRef);
  const router = inject(Router);
  return async () => {
    const address = router.url;
    while (!page.destroyed && router.currentNavigation()) await firstValueFrom(router.events);
    return !page.destroyed && router.url === address;
  };
}
