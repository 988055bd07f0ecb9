import { Component, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { EmptyState } from '@shared/empty-state/empty-state';

@Component({
  selector: 'tools-menu',
  imports: [BackToolbar, EmptyState, MatIcon, RouterLink],
  templateUrl: './tools-menu.html',
  host: { class: 'page' },
})
export class ToolsMenu {
  protected readonly state = inject(StateProvider);
}
