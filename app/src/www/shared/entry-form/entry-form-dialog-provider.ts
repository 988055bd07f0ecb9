/*
 * Opens dialogs that each ask for one value, and hands the answer back as a stream. The plain text
 * form is imported directly, while the extra field editor and the message form are loaded on
 * demand, so their methods flatten a promise of a stream into one stream. The questions for a new
 * name and for a password are built on the plain dialog, the latter by chaining two of them.
 */
import { inject, Injectable } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import type { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { loadOnce } from '@core/dialogs/load-once';
import { type ExtraField, isDateField } from '@model/company/extra-field';
import { from, map, type Observable, of, switchAll, switchMap } from 'rxjs';
import { InputForm } from './input-form';

/** It brings the date pickers with it. */
const loadExtraFieldForm = loadOnce(() => import('./entry-form-dialog'));
const loadTextForm = loadOnce(() => import('./textarea-input-form'));

/**
 * Spread into the options of the dialogs that set their own minimum height.
 */
const PANEL = { panelClass: 'full-screen-dialog-variable-height', disableClose: false, minWidth: '350px' };

/** Asks for one short value. Every stream emits once: the value, or undefined when cancelled. */
@Injectable({ providedIn: 'root' })
export class EntryFormDialogProvider {
  readonly #dialogs = inject(DialogProvider);
  readonly #configuration = inject(ConfigurationProvider);

  /**
   * The pattern is the source of a regular expression that the whole text must match; an empty one
   * accepts any single line that is not blank. The configured button texts apply only when the
   * argument is left out, so an empty string stays empty.
   */
  showDialog(
    title: string,
    placeholder: string,
    type = 'text',
    pattern = '',
    errorMessage = '',
    inputText = '',
    okText = this.#configuration.text('GENERAL.OK'),
    cancelText = this.#configuration.text('GENERAL.CANCEL'),
    content = '',
    endButtonIcon = 'check',
    selectionList: readonly string[] = [],
  ): Observable<string | undefined> {
    const dialog = this.#dialogs.open<InputForm, string>(InputForm, { ...PANEL, minHeight: '180px' });
    const buttons = { okButtonText: okText, cancelButtonText: cancelText, endButtonIcon };
    // These keys are the names of the inputs of `InputForm`, so renaming an input there means
    // renaming it here.
    return resultOf(dialog, {
      title,
      placeholder,
      type,
      pattern,
      errorMessage,
      inputText,
      content,
      selectionList,
      ...buttons,
    });
  }

  /** Asks for the name of something new, such as a "price book". */
  askForNew(
    noun: string,
    {
      label = `${noun.charAt(0).toUpperCase()}${noun.slice(1)} name`,
      error = `Enter ${noun} name`,
      typed = '',
      pattern = '',
      ok = 'Add',
    } = {},
  ): Observable<string | undefined> {
    // For "price book" the title is "Add new price book", the label "Price book name" and the
    // error "Enter price book name".
    return this.showDialog(`Add new ${noun}`, label, 'text', pattern, error, typed, ok, 'Cancel');
  }

  showExtraFieldDialog(extraField: ExtraField, value?: string | null): Observable<string | undefined> {
    const isDate = isDateField(extraField);
    const title = `${isDate ? 'Set' : 'Enter'} ${extraField.Name}`;
    const opened = loadExtraFieldForm().then((code) => {
      // Without the code there is no dialog to open, and the caller gets the same undefined as
      // after a cancel.
      if (!code) return of(undefined);
      const dialog = this.#dialogs.open<InstanceType<typeof code.EntryFormDialog>, string>(code.EntryFormDialog, {
        ...PANEL,
        minHeight: '100px',
      });
      return resultOf(dialog, { title, extraField, returnValue: value ?? '' });
    });
    // The loading has already begun when the method is called; it does not wait for a subscriber.
    return from(opened).pipe(switchAll());
  }

  showCustomTextMessageDialog(
    title: string,
    placeholder: string,
    errorMessage = '',
    templateType?: TemplateType,
  ): Observable<string | undefined> {
    const opened = loadTextForm().then((code) => {
      if (!code) return of(undefined);
      const form = code.TextareaInputForm;
      const dialog = this.#dialogs.openMediumSizeVariableHeight<InstanceType<typeof form>, string>(form);
      return resultOf(dialog, { title, placeholder, errorMessage, templateType });
    });
    return from(opened).pipe(switchAll());
  }

  /** Asks for a new password or PIN twice; gives it only when both entries agree. */
  showPasswordReset(noun: string, pattern: string, errorMessage: string): Observable<string | undefined> {
    const ask = (title: string, label: string, okText: string) =>
      this.showDialog(title, label, 'password', pattern, errorMessage, '', okText, 'Cancel');
    // Cancelling the second dialog gives undefined, which differs from the first entry and so ends
    // like a mismatch.
    const confirm = (first: string) =>
      ask(`Re-Enter new ${noun}`, `repeat new ${noun}`, `Reset ${noun}`).pipe(
        map((second) => (second === first ? first : undefined)),
      );

    // The second dialog opens only once the first has given a value; a cancelled first entry ends
    // the stream with undefined.
    return ask(`Enter new ${noun}`, `New ${noun}`, `Continue ${noun}`).pipe(
      switchMap((first) => (first ? confirm(first) : of(undefined))),
    );
  }
}
