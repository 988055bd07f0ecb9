import {
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  EventEmitter,
  inject,
  input,
  model,
  Output,
  output,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type MatMenuPanel } from '@angular/material/menu';
import { ActivatedRoute, Router } from '@angular/router';
import { BackSteps } from '@core/routing/back-steps';
import { joinRoute } from '@core/routing/join-route';
import { UnsentEntries } from '@core/routing/unsent-entries';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { timer } from 'rxjs';
import { ArrowKeys } from '../directives/arrow-keys';
import { KIT } from '../kit';
import { sameId } from '../records/same-id';
import type { SidenavItem } from './sidenav-item';

const SHELL_MENU_WIDTH_PX = 300;

/**
 * The frame of a list-and-detail page. It owns no records: the page gives the rows and does the work.
 * Content is the editor; content marked `header1`, `afterAddNew`, `header2`, `belowItemsList` or
 * `footer` goes to those places. On a phone the list and the editor take turns.
 */
@Component({
  selector: 'sidenav-selector',
  imports: [ArrowKeys, KIT],
  templateUrl: './sidenav-selector.html',
  styleUrl: './sidenav-selector.scss',
  host: { class: 'page' },
})
export class SidenavSelector<T extends object> {
  readonly navItems = input<readonly SidenavItem<T>[]>();
  /** The record in the editor. Its row is marked no earlier, lest someone types into the form of another one. */
  readonly selectedNavItem = input<T>();
  /** The name of the records' key field. */
  readonly objectId = input.required<keyof T>();
  readonly objectName = input('');
  readonly pageTitle = input('');
  readonly showToolbar = input(true, { transform: booleanAttribute });
  /** A menu for every row, in place of the duplicate and delete buttons. */
  readonly itemsMenu = input<MatMenuPanel>();
  readonly sideMenuWidthPx = input(320);

  readonly selectedNavItemChange = output<T>();
  readonly onAddNew = output();
  // A row has these buttons only when the page listens, which `output()` cannot tell.
  @Output() readonly onDelete = new EventEmitter<T>();
  @Output() readonly onDuplicate = new EventEmitter<T>();

  /** On a phone, whether it is the list's turn. */
  readonly isSideNavOpen = model(true);

  protected readonly state = inject(StateProvider);
  /** An abbreviation, as in "API template", keeps its capitals. */
  protected readonly noun = computed(() =>
    this.objectName().replace(/\b[A-Z](?![A-Z])/g, (first) => first.toLowerCase()),
  );
  protected readonly hasItems = computed(() => !!this.navItems()?.length);
  protected readonly isSmallest = computed(() => this.state.currentViewSize === ViewSize.XS);
  /** A search may leave no row, and a new name may take its record out of the list: it stays in the editor. */
  protected readonly hasEditor = computed(() => this.hasItems() || !!this.selectedNavItem());
  protected readonly listFirst = computed(() => this.isSideNavOpen() || !this.hasEditor());
  readonly #router = inject(Router);
  readonly #route = inject(ActivatedRoute);
  readonly #destroyRef = inject(DestroyRef);
  readonly #entries = inject(UnsentEntries);

  constructor() {
    const isOpen = () => this.isSmallest() && !this.listFirst();
    inject(BackSteps).closeFirst({ isOpen, close: () => this.backClicked() }, this.#destroyRef);
  }

  selectedNavItemChanged(record: T, closeList: boolean): void {
    this.#afterThisEvent(() => {
      this.#entries.forget();
      this.selectedNavItemChange.emit(record);
      if (closeList || !this.isSmallest()) this.isSideNavOpen.set(false);
    });
  }

  addNewNavItem(): void {
    this.onAddNew.emit();
  }

  deleteNavItem(record: T): void {
    this.#selectThenEmit(record, this.onDelete);
  }

  duplicateNavItem(record: T): void {
    this.#selectThenEmit(record, this.onDuplicate);
  }

  backClicked(): void {
    if (this.isSmallest() && !this.listFirst()) this.isSideNavOpen.set(true);
    else void this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'settings/menu'));
  }

  /** The width that the editor asks for; it gives way or grows so that the page is always filled. */
  getRightPanelWidth(): string {
    if (this.isSmallest()) return 'calc(100vw - 20px)';
    const besideShellMenu = (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.LG;
    return `calc(100vw - ${this.sideMenuWidthPx() + (besideShellMenu ? SHELL_MENU_WIDTH_PX : 0)}px)`;
  }

  protected buttonsInRow(): number {
    return this.itemsMenu() ? 2 : 1 + Number(this.onDuplicate.observed) + Number(this.onDelete.observed);
  }

  protected open({ object, url }: SidenavItem<T>): void {
    this.selectedNavItemChanged(object, true);
    // On a phone, Back from the list would otherwise only mark the record before, once for each that was opened.
    if (url) void this.#router.navigate([url], { relativeTo: this.#route, replaceUrl: this.isSmallest() });
  }

  protected isSelected({ object }: SidenavItem<T>): boolean {
    return sameId(object[this.objectId()], this.selectedNavItem()?.[this.objectId()]);
  }

  #selectThenEmit(record: T, request: EventEmitter<T>): void {
    this.selectedNavItemChanged(record, false);
    this.#afterThisEvent(() => request.emit(record));
  }

  #afterThisEvent(action: () => void): void {
    timer(0).pipe(takeUntilDestroyed(this.#destroyRef)).subscribe(action);
  }
}
