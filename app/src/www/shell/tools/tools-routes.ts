import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { ToolsMenu } from './tools-menu';

const ToolsRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'menu' },
  { path: 'menu', component: ToolsMenu },
];

export const TOOLS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: ToolsRoutes }];
