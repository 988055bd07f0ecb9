/*
 * Routes for closing a register, where the pathless parent holds the providers, so the page shares
 * one CloseRegisterService with whatever is injected below it.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { PaymentsReportProviders } from '../payments-list/payments-report-providers';
import { CloseRegister } from './close-register';
import { CloseRegisterService } from './close-register-service';

export const CLOSE_REGISTER_ROUTES: Routes = [
  {
    path: '',
    providers: [SHARED_PROVIDERS, PaymentsReportProviders, CloseRegisterService],
    children: [{ path: '', component: CloseRegister }],
  },
];
