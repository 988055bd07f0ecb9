/*
 * Shows the PIN page at the empty path below wherever these routes are mounted.
 */
import type { Routes } from '@angular/router';
import { PinEntryComponent } from './pin-entry';

export const PIN_ENTRY_ROUTES: Routes = [{ path: '', component: PinEntryComponent }];
