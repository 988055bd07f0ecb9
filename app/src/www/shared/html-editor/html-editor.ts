/*
 * Wraps the HugeRTE editor as an Angular field and keeps its text in step with a form or a
 * binding. Text from outside goes through `writeValue` into the editor, and edits come back
 * through `#take`, which tells the form and the output. Both compare with `#html`, the text last
 * agreed on, so that a value handed back by the parent ends there. The editor loads after the
 * first render, and a text that arrives before it is ready is shown once it has started.
 */
import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { ModelFactory } from '@model/model-factory';
import type { Editor } from 'hugerte';
import { KIT } from '../kit';
import {
  addTagMenu,
  chooseImageFile,
  EDITOR_OPTIONS,
  keepDocumentHead,
  loadRichText,
  mendElementPath,
} from './rich-text';

/**
 * In pixels: a picture of 3000 by 1500 is uploaded as 1000 by 500.
 */
const MAX_PICTURE_SIDE = 1000;
/**
 * A taller host wins: one of 500 pixels gives a minimum of 500, one of 100 gives 320.
 */
const MIN_HEIGHT = 320;

/** The rich-text field, as a form control or bound through `contentText`. */
@Component({
  selector: 'html-editor',
  imports: [KIT],
  template: `
    <textarea #target hidden [id]="elementId()"></textarea>
    @if (hasFailed()) {
      <empty-state icon="cloud_off" heading="The editor could not be loaded">
        <button matButton="tonal" (click)="start()">Try again</button>
      </empty-state>
    } @else if (!isReady()) {
      <mat-progress-bar mode="indeterminate" aria-label="Loading the editor" />
    }
  `,
  styles: ':host { display: block; }',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: HtmlEditor, multi: true }],
})
export class HtmlEditor implements ControlValueAccessor {
  /**
   * Random, so that several editors on a page can be told apart when looked up by id.
   */
  readonly elementId = input(`html-editor-${Math.random().toString(36).slice(2, 9)}`);
  /** Tag names without braces, read when the editor starts. */
  readonly tags = input<readonly string[]>([]);
  readonly contentText = input<string | null>();
  /** Each new text is inserted into the editor that has the focus. */
  readonly insertPhrase = input<string | null>();
  /**
   * Also emits texts that were set from outside, not just the user's edits.
   */
  readonly contentTextChange = output<string>();
  readonly onEditorKeyup = output<string>();

  protected readonly isReady = signal(false);
  protected readonly hasFailed = signal(false);
  private readonly target = viewChild.required<ElementRef<HTMLElement>>('target');
  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  /**
   * The text last received or sent. It is compared before each emission.
   */
  #html = '';
  /** The editor writes HTML in its own way, which is no edit. */
  #shown = { html: '', asWritten: '' };
  #editor: Editor | undefined;
  #onChange: ((html: string) => void) | undefined;
  #onTouched: (() => void) | undefined;

  constructor() {
    effect(() => {
      const html = this.contentText();
      untracked(() => this.writeValue(html));
    });
    // Setting the same phrase twice in a row inserts it once, since an unchanged input does not
    // run the effect again.
    effect(() => {
      const phrase = this.insertPhrase();
      if (phrase) untracked(() => this.#editor?.editorManager.activeEditor?.insertContent(phrase));
    });
    // The textarea must exist and the host have its height before the editor is created.
    afterNextRender(() => this.start());
    this.#destroyRef.onDestroy(() => this.#editor?.remove());
  }

  /**
   * Null and undefined count as empty text. `#onChange` is not called, because the form already
   * has this value.
   */
  writeValue(value: string | null | undefined): void {
    const html = value ?? '';
    if (html === this.#html) return;
    this.#html = html;
    if (this.#editor?.initialized) this.#show(this.#editor);
    this.contentTextChange.emit(html);
  }

  registerOnChange(onChange: (html: string) => void): void {
    this.#onChange = onChange;
  }

  registerOnTouched(onTouched: () => void): void {
    this.#onTouched = onTouched;
  }

  /**
   * Also serves the retry button: a failed load is forgotten by `loadRichText`, so the next call
   * loads the script again.
   */
  protected start(): void {
    this.hasFailed.set(false);
    this.#createEditor().catch((error: unknown) => {
      this.#log.handleError(error);
      this.hasFailed.set(true);
    });
  }

  async #createEditor(): Promise<void> {
    const richText = await loadRichText();
    // The field may have gone while the script loaded, and its destroy callback would then have
    // found no editor to remove.
    if (this.#destroyRef.destroyed) return;
    await richText.init({
      ...EDITOR_OPTIONS,
      target: this.target().nativeElement,
      skin: this.#state.selectedThemeType === 'Dark' ? 'oxide-dark' : 'oxide',
      min_height: Math.max(MIN_HEIGHT, this.#host.clientHeight),
      file_picker_callback: (use) => chooseImageFile((file) => void this.#upload(file, use)),
      setup: (editor) => this.#setUp(editor),
    });
  }

  /**
   * Runs before the editor is drawn, so the tag button is registered in time for the toolbar and
   * the head is split off from the first text on.
   */
  #setUp(editor: Editor): void {
    this.#editor = editor;
    if (this.tags().length) addTagMenu(editor, this.tags());
    keepDocumentHead(editor);
    editor.on('init', () => {
      this.isReady.set(true);
      mendElementPath(editor);
      this.#show(editor);
      // Or the first undo would empty the text.
      editor.undoManager.reset();
      // Registered after the first text is in place. Several of these events may follow one edit,
      // but `#take` emits a given text once.
      editor.on('blur change SwitchMode ExecCommand CloseWindow undo redo', () => this.#take(editor));
      editor.on('blur', () => this.#onTouched?.());
      // Its own document keeps the events to itself.
      const passOn = ({ type }: Event) => this.#host.dispatchEvent(new Event(type, { bubbles: true }));
      for (const type of ['input', 'click', 'keyup']) editor.on(type, passOn);
      // Takes the text first, so that listeners get the current one, even after a key that changed
      // nothing.
      editor.on('keyup', () => {
        this.#take(editor);
        this.onEditorKeyup.emit(this.#html);
      });
    });
  }

  /**
   * Reads the text back at once to learn the editor's spelling of it: `<P>Hi</P>` may come back as
   * `<p>Hi</p>`.
   */
  #show(editor: Editor): void {
    editor.setContent(this.#html);
    this.#shown = { html: this.#html, asWritten: editor.getContent() };
  }

  /**
   * If the editor still holds what it made of the shown text, the original spelling counts.
   * Undoing an edit to `<P>Hi</P>` thus emits `<P>Hi</P>` again, not the editor's version.
   */
  #take(editor: Editor): void {
    // Removing the editor can still fire events, and an output throws when it emits after its
    // component is destroyed.
    if (this.#destroyRef.destroyed) return;
    const written = editor.getContent();
    const html = written === this.#shown.asWritten ? this.#shown.html : written;
    if (html === this.#html) return;
    this.#html = html;
    this.#log.log('Content updated');
    this.#onChange?.(html);
    this.contentTextChange.emit(html);
  }

  async #upload(file: File, use: (address: string, details: { title: string }) => void): Promise<void> {
    // A failure is logged and leaves `image` undefined, which leads to the alert below.
    const image = await this.#busy
      .during(this.#utilities.uploadImage(this.#factory, file, MAX_PICTURE_SIDE, false))
      .catch((error: unknown) => this.#log.handleError(error));
    if (image) use(image.getUrl(), { title: file.name });
    // A toast would lie behind the editor's own dialog.
    else this.#editor?.windowManager.alert('The picture could not be uploaded.');
  }
}
