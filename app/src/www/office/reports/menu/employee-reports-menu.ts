/*
 * Lists report links in a bottom sheet and, on a click, opens the chosen route and closes the
 * sheet. The opener hands over the links through the input, already filtered and with full paths,
 * since nothing is checked here.
 */
import { Component, inject, input } from '@angular/core';
import { MatBottomSheetRef } from '@angular/material/bottom-sheet';
import { Router } from '@angular/router';
import { KIT } from '@shared/kit';

export interface SheetLink {
  label: string;
  description: string;
  link: string;
  icon?: string;
}

/** The bottom sheet that offers the tabs of the employee or the customer reports. */
@Component({
  selector: 'employeeReportsMenu',
  imports: [KIT],
  template: `
    <nav aria-label="Reports">
      @for (item of links(); track item.link) {
        <button class="list-row" (click)="closeMenu(item.label, item.link)">
          @if (item.icon) {
            <mat-icon>{{ item.icon }}</mat-icon>
          }
          <span class="list-row-text"
            >{{ item.label }} <small>{{ item.description }}</small></span
          >
          <mat-icon class="muted">chevron_right</mat-icon>
        </button>
      } @empty {
        <p class="list-row">Your role has none of these reports to open.</p>
      }
    </nav>
  `,
})
export class EmployeeReportsMenu {
  /**
   * Empty until the opener sets it, and the template then shows the message that there is nothing
   * to open.
   */
  readonly links = input<readonly SheetLink[]>([]);

  readonly #router = inject(Router);
  readonly #sheet = inject<MatBottomSheetRef<unknown, string>>(MatBottomSheetRef);

  /**
   * An empty link closes the sheet without navigating. The sheet does not wait for the navigation
   * to end, and whoever opened it gets the label as the result.
   */
  protected closeMenu(label: string, link: string): void {
    if (link) void this.#router.navigateByUrl(link);
    this.#sheet.dismiss(label);
  }
}
