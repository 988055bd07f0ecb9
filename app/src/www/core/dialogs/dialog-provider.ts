import type { ComponentType } from '@angular/cdk/portal';
import { DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import { MatDialog, type MatDialogConfig, type MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { firstValueFrom, map, type Observable } from 'rxjs';
import { controlOf } from '../device/double-tap-guard';
import { StateProvider } from '../state/state-provider';
import { ViewSize } from '../state/view-size';
import { DIALOG_SIZES, type DialogSize } from './dialog-sizes';
import { HelpScreens, TRAINING_VIDEOS } from './help-screens';
import { MDialog } from './m-dialog/m-dialog';

/**
 * What a caller may add to a size preset. `width` and `minHeight` apply only above the phone size,
 * where a dialog has room to choose.
 */
export type DialogOptions = Pick<
  MatDialogConfig<unknown>,
  'data' | 'injector' | 'ariaLabel' | 'disableClose' | 'closeOnNavigation' | 'width' | 'minHeight'
>;

export interface Question {
  title: string;
  /** HTML: pass names through `escapeHtml`. */
  text: string;
  yes: string;
  no?: string;
}

/** What was pressed last, whether it had been pressed before without an effect, and the dialog that has opened since. */
interface LastPress {
  control?: Element | null;
  isRepeated?: boolean;
  opened?: { component: ComponentType<unknown>; dialog: MatDialogRef<unknown> };
}

/** Opens every dialog of the application, in one of a few sizes. `R` is the dialog's result. */
@Injectable({ providedIn: 'root' })
export class DialogProvider {
  readonly #dialog = inject(MatDialog);
  readonly #injector = inject(Injector);
  readonly #page = inject(DOCUMENT);
  readonly #stateProvider = inject(StateProvider);
  #conversationOver: Promise<unknown> = Promise.resolve();
  #lastPress: LastPress = {};

  constructor() {
    const note = ({ target }: Event) => {
      const { control, opened } = this.#lastPress;
      this.#lastPress = { control: controlOf(target), isRepeated: controlOf(target) === control && !opened };
    };
    this.#page.addEventListener('click', note, { capture: true });
  }

  /** A dialog that nobody asked for waits for this, so that it does not land on a question. */
  get conversationOver(): Promise<unknown> {
    return this.#conversationOver;
  }

  /** Marks a run of questions as one conversation. */
  converse<T>(questions: Promise<T>): Promise<T> {
    this.#conversationOver = Promise.allSettled([questions]);
    return questions;
  }

  /**
   * No dialog focuses its first control by itself: on a tablet that would raise the keyboard. A button that is pressed again
   * while its dialog still loads opens it once, and only the first press hears what was chosen there.
   */
  open<T, R = unknown>(component: ComponentType<T>, settings: MatDialogConfig<unknown> = {}): MatDialogRef<T, R> {
    const { isRepeated, opened } = this.#lastPress;
    const isOpen = opened?.component === component && opened.dialog.getState() === MatDialogState.OPEN;
    if (isRepeated && isOpen) return withoutResult(opened.dialog as MatDialogRef<T, R>);
    const restoreFocus = buttonOfMenuAround(this.#page.querySelector(':focus-visible')) ?? true;
    const dialog = this.#dialog.open<T, unknown, R>(component, { restoreFocus, autoFocus: false, ...settings });
    // Each message is another one.
    if (component !== MDialog) this.#lastPress.opened ??= { component, dialog };
    return dialog;
  }

  openDialog<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.standard, options));
  }

  openFullScreen<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.fullScreen, options));
  }

  openFullScreenNarrow<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.fullScreenNarrow, options));
  }

  openFullScreenNarrowVarHeight<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.fullScreenNarrowVarHeight, options));
  }

  openNarrowVarHeight<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.narrowVarHeight, options));
  }

  openMediumSize<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.medium, options));
  }

  openMediumSizeVariableHeight<T, R = unknown>(component: ComponentType<T>, options?: DialogOptions) {
    return this.open<T, R>(component, this.#settings(DIALOG_SIZES.mediumVariableHeight, options));
  }

  /** Emits true for yes, false for no and nothing for cancel. Only its buttons close the question. */
  showYesNo(
    title: string,
    content: string,
    yesText = 'Yes',
    noText = 'No',
    cancelText = '',
  ): Observable<boolean | undefined> {
    const asked = this.#lastPress.isRepeated && this.#questionLike(title, content);
    if (asked) return withoutResult(asked).afterClosed();
    const dialog = this.openDialog(MDialog, { disableClose: true, closeOnNavigation: false });
    const question = dialog.componentInstance;
    question.title.set(title);
    question.content.set(content);
    question.cancelLabel.set(cancelText);
    question.buttons.set([
      { Name: noText, Value: 'no' },
      { Name: yesText, Value: 'yes' },
    ]);
    return dialog
      .afterClosed()
      .pipe(map((answer) => (answer === 'yes' || answer === 'no' ? answer === 'yes' : undefined)));
  }

  /** Whether the user has said yes. */
  async confirm({ title, text, yes, no = 'Cancel' }: Question): Promise<boolean> {
    return !!(await firstValueFrom(this.showYesNo(title, text, yes, no)));
  }

  /** Emits when the message has been closed. */
  showMessage(title: string, content: string, buttonText?: string, disableClose = false): Observable<void> {
    const dialog = this.open(MDialog, this.#settings(DIALOG_SIZES.message, { disableClose }));
    const message = dialog.componentInstance;
    message.title.set(title);
    message.content.set(content);
    message.buttons.set(buttonText ? [{ Name: buttonText, Value: buttonText }] : []);
    return dialog.afterClosed().pipe(map(() => undefined));
  }

  /** Emits whether it was acknowledged. A change of page leaves it standing, but the lock closes every dialog. */
  showWarning(title: string, content: string): Observable<boolean> {
    const dialog = this.open(
      MDialog,
      this.#settings(DIALOG_SIZES.message, { disableClose: true, closeOnNavigation: false }),
    );
    const warning = dialog.componentInstance;
    warning.title.set(title);
    warning.content.set(content);
    warning.buttons.set([{ Name: 'OK', Value: 'ok' }]);
    return dialog.afterClosed().pipe(map((answer) => answer === 'ok'));
  }

  showVideoTutorials(): void {
    void this.#injector.get(HelpScreens).openHelp(TRAINING_VIDEOS);
  }

  closeAll(): void {
    this.#dialog.closeAll();
  }

  #questionLike(title: string, content: string): MatDialogRef<unknown, undefined> | undefined {
    return this.#dialog.openDialogs.find(
      ({ componentInstance: open }) => open instanceof MDialog && open.title() === title && open.content() === content,
    );
  }

  #settings(size: DialogSize, { width, minHeight, ...rest }: DialogOptions = {}): MatDialogConfig<unknown> {
    const isPhone = (this.#stateProvider.currentViewSize ?? ViewSize.XS) === ViewSize.XS;
    if (isPhone) return { ...size.xs, ...rest };
    return { ...size.larger, ...(width && { width }), ...(minHeight && { minHeight }), ...rest };
  }
}

function withoutResult<T, R>(dialog: MatDialogRef<T, R>): MatDialogRef<T, R> {
  const afterClosed = () => dialog.afterClosed().pipe(map(() => undefined));
  return Object.create(dialog, { afterClosed: { value: afterClosed } }) as MatDialogRef<T, R>;
}

/** A menu closes under the dialog that its entry has opened, and the keyboard would lose its place with the entry. */
function buttonOfMenuAround(element: Element | null): HTMLElement | undefined {
  const menu = element?.closest('[role="menu"]');
  const button = menu?.ownerDocument.querySelector<HTMLElement>(`[aria-controls="${menu.id}"]`);
  return button ? (buttonOfMenuAround(button) ?? button) : undefined;
}
