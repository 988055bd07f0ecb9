/*
 * Each table has one empty path, so the address, with the token that the pages read, comes from
 * the parent route.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { StoreReplyPage } from './store-reply-page';
import { TextReplyPage } from './text-reply-page';

export const TEXT_REPLY_ROUTES: Routes = [{ path: '', component: TextReplyPage, providers: SHARED_PROVIDERS }];
export const STORE_REPLY_ROUTES: Routes = [{ path: '', component: StoreReplyPage, providers: SHARED_PROVIDERS }];
