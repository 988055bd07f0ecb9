/*
 * Maps the empty path to the framed card form.
 */
import type { Routes } from '@angular/router';
import { VendaroPayIframe } from './vendaro-pay-iframe';

export const PAY_IFRAME_ROUTES: Routes = [{ path: '', component: VendaroPayIframe }];
