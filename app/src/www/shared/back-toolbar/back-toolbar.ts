import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { type MatMenuPanel, MatMenuTrigger } from '@angular/material/menu';
import { MatProgressBar } from '@angular/material/progress-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';

let nextTitleId = 0;

/** The title bar of pages and dialogs. Its content is the title; content marked `endItems` stands at the end. */
@Component({
  selector: 'back-toolbar',
  imports: [MatButton, MatIcon, MatIconButton, MatMenuTrigger, MatProgressBar, MatTooltip],
  templateUrl: './back-toolbar.html',
  styleUrl: './back-toolbar.scss',
})
export class BackToolbar {
  /** A route below the application root. Without it the page handles `onBackButtonClick`. */
  readonly backUrl = input<string>();
  readonly showBackButton = input(true, { transform: booleanAttribute });
  readonly backButtonIcon = input('arrow_back');
  /** The back button's accessible name. */
  readonly backButtonLabel = input<string>();
  readonly endButtonIcon = input<string>();
  readonly endButtonText = input<string>();
  readonly endButtonTooltip = input<string>();
  /** The accessible name of an icon end button that has no tooltip. */
  readonly endButtonLabel = input('Done');
  readonly endButtonMenu = input<MatMenuPanel>();
  readonly endButtonDisabled = input(false, { transform: booleanAttribute });
  /** For work that does not raise the application's own flag. */
  readonly isBusy = input(false);
  readonly onBackButtonClick = output();
  readonly onEndButtonClick = output();

  protected readonly state = inject(StateProvider);
  protected readonly titleId = `toolbar-title-${nextTitleId++}`;
  protected readonly hasMoreEndButtons = computed(
    () => !!this.endButtonText() || !['check', '', undefined].includes(this.endButtonIcon()),
  );
  protected readonly endDisabled = computed(() => this.endButtonDisabled() || !!this.state.IsBusy);
  readonly #router = inject(Router);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => this.#nameEnclosingDialog());
  }

  protected goBack(): void {
    const url = this.backUrl();
    if (url) void this.#router.navigateByUrl(joinRoute(this.state.appRoot, url));
    else this.onBackButtonClick.emit();
  }

  #nameEnclosingDialog(): void {
    const dialog = this.#host.closest('[role="dialog"]');
    if (dialog && !dialog.hasAttribute('aria-labelledby')) dialog.setAttribute('aria-labelledby', this.titleId);
  }
}
