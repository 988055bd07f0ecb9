import { Dialog } from '@angular/cdk/dialog';
import type { ComponentType } from '@angular/cdk/portal';
import { DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import { MatDialog, type MatDialogConfig, type MatDialogRef } from '@angular/material/dialog';
import { firstValueFrom, from, map, type Observable } from 'rxjs';
import { StateProvider } from '../state/state-provider';
import { ViewSize } from '../state/view-size';
import { DIALOG_SIZES, type DialogSize } from './dialog-sizes';
import { HelpScreens, TRAINING_VIDEOS } from './help-screens';
import { type Answer, MDialog } from './m-dialog/m-dialog';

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

/** Opens every dialog of the application, in one of a few sizes. `R` is the dialog's result. */
@Injectable({ providedIn: 'root' })
export class DialogProvider {
  readonly #dialog = inject(MatDialog);
  readonly #overlays = inject(Dialog);
  readonly #injector = inject(Injector);
  readonly #page = inject(DOCUMENT);
  readonly #stateProvider = inject(StateProvider);
  #conversationOver: Promise<unknown> = Promise.resolve();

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
   * To be noted before a wait that ends in a question. Tells then whether it still fits: the user may have gone on to
   * another page, or have opened something else.
   */
  noteOccasion(): () => boolean {
    const { href } = this.#page.location;
    const open = new Set(this.#dialog.openDialogs);
    return () => this.#page.location.href === href && this.#dialog.openDialogs.every((dialog) => open.has(dialog));
  }

  /** No dialog focuses its first control by itself: on a tablet that would raise the keyboard. */
  open<T, R = unknown>(component: ComponentType<T>, settings: MatDialogConfig<unknown> = {}): MatDialogRef<T, R> {
    const restoreFocus = buttonOfMenuAround(this.#page.querySelector(':focus-visible')) ?? true;
    return this.#dialog.open<T, unknown, R>(component, { restoreFocus, autoFocus: false, ...settings });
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

  /** Emits true for yes, false for no and nothing for cancel. */
  showYesNo(
    title: string,
    content: string,
    yesText = 'Yes',
    noText = 'No',
    cancelText = '',
  ): Observable<boolean | undefined> {
    const answers = [
      { Name: noText, Value: false },
      { Name: yesText, Value: true },
    ];
    return this.showChoice(title, content, answers, cancelText);
  }

  /**
   * Emits the value of the chosen answer, and nothing for cancel. Only its buttons close the question. While it stands, whoever
   * asks it again hears nothing.
   */
  showChoice<T>(title: string, content: string, answers: Answer<T>[], cancelText = ''): Observable<T | undefined> {
    const ask = () => this.showChoice(title, content, answers, cancelText);
    if (!this.#stateProvider.isWithStaff) return this.#onceStaffAreBack(ask);
    const asked = this.#questionLike(title, content);
    if (asked) return asked.afterClosed().pipe(map(() => undefined));
    const dialog = this.openDialog(MDialog, { disableClose: true, closeOnNavigation: false });
    const question = dialog.componentInstance;
    question.title.set(title);
    question.content.set(content);
    question.cancelLabel.set(cancelText);
    question.buttons.set(answers);
    return dialog.afterClosed().pipe(map((answer) => answers.find(({ Value }) => Value === answer)?.Value));
  }

  /** Whether the user has said yes. */
  async confirm({ title, text, yes, no = 'Cancel' }: Question): Promise<boolean> {
    return !!(await firstValueFrom(this.showYesNo(title, text, yes, no)));
  }

  /** Emits when the message has been closed. */
  showMessage(title: string, content: string, buttonText?: string, disableClose = false): Observable<void> {
    const show = () => this.showMessage(title, content, buttonText, disableClose);
    if (!this.#stateProvider.isWithStaff) return this.#onceStaffAreBack(show);
    const dialog = this.open(MDialog, this.#settings(DIALOG_SIZES.message, { disableClose }));
    const message = dialog.componentInstance;
    message.title.set(title);
    message.content.set(content);
    message.buttons.set(buttonText ? [{ Name: buttonText, Value: buttonText }] : []);
    return dialog.afterClosed().pipe(map(() => undefined));
  }

  /** Emits whether it was acknowledged. A change of page leaves it standing, but the lock closes every dialog. */
  showWarning(title: string, content: string): Observable<boolean> {
    if (!this.#stateProvider.isWithStaff) return this.#onceStaffAreBack(() => this.showWarning(title, content));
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

  /** Sheets too, which are no dialogs of the kit's. */
  closeAll(): void {
    const sheets = this.#overlays.openDialogs.filter(({ id }) => !this.#dialog.getDialogById(id));
    for (const sheet of sheets) sheet.close();
    this.#dialog.closeAll();
  }

  /** No customer at a kiosk meets the till's questions, and they are not lost, even if nobody waits for the answer. */
  #onceStaffAreBack<T>(open: () => Observable<T>): Observable<T> {
    return from(this.#stateProvider.staffAreBack().then(() => firstValueFrom(open())));
  }

  #questionLike(title: string, content: string): MatDialogRef<unknown> | undefined {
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

/** A menu closes under the dialog that its entry has opened, and the keyboard would lose its place with the entry. */
function buttonOfMenuAround(element: Element | null): HTMLElement | undefined {
  const menu = element?.closest('[role="menu"]');
  const button = menu?.ownerDocument.querySelector<HTMLElement>(`[aria-controls="${menu.id}"]`);
  return button ? (buttonOfMenuAround(button) ?? button) : undefined;
}
