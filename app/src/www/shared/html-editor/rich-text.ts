import { loadScript } from '@www/integrations/load-script';
import type { Editor, HugeRTE, RawEditorOptions } from 'hugerte';
import { splitDocument, stylesOf } from './whole-document';

let loading: Promise<HugeRTE> | undefined;

/** The editor's files lie beside the interface, and load with the first editor shown. */
export function loadRichText(): Promise<HugeRTE> {
  loading ??= loadScript(new URL('hugerte/hugerte.min.js', document.baseURI).href).then(
    () => (globalThis as unknown as { hugerte: HugeRTE }).hugerte,
    (error: unknown) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
}

export const EDITOR_OPTIONS: RawEditorOptions = {
  plugins:
    'link table image fullscreen lists advlist preview code wordcount searchreplace visualblocks visualchars media nonbreaking autoresize',
  toolbar:
    'code addTag blocks | bold italic strikethrough hr link | alignleft aligncenter alignright alignjustify | numlist bullist outdent indent | removeformat image',
  convert_urls: false,
  browser_spellcheck: true,
  branding: false,
  sandbox_iframes: true,
  valid_children: '+body[style|link|span],+div[style]',
  extended_valid_elements: 'style[type|media],link[rel|href|type|media],span[style|id|name|class|lang]',
  file_picker_types: 'image',
  // Keeps the editor's menus and dialogs above a dialog of ours that holds it.
  ui_mode: 'split',
};

export function addTagMenu(editor: Editor, tags: readonly string[]): void {
  editor.ui.registry.addMenuButton('addTag', {
    text: 'Add tag',
    fetch: (show) =>
      show(
        tags.map((tag) => ({
          type: 'menuitem',
          text: tag,
          onAction: () => editor.insertContent(editor.dom.encode(`{${tag}}`)),
        })),
      ),
  });
}

/** Lets a whole HTML document pass through the editor and its source view with its head intact. */
export function keepDocumentHead(editor: Editor): void {
  let frame = splitDocument('');
  let styles: HTMLStyleElement | undefined;

  editor.on('BeforeSetContent', (event) => {
    if (event.selection || event.format === 'raw') return;
    frame = splitDocument(event.content);
    event.content = frame.body;
    styles ??= editor.getDoc().head.appendChild(editor.getDoc().createElement('style'));
    styles.textContent = stylesOf(frame.head);
  });
  editor.on('GetContent', (event) => {
    if (!event.selection && event.format === 'html') event.content = frame.head + event.content + frame.foot;
  });
}

export function chooseImageFile(onChosen: (file: File) => void): void {
  const chooser = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
  chooser.onchange = () => {
    if (chooser.files?.length) onChosen(chooser.files[0]);
  };
  chooser.click();
}

/** The editor gives the buttons of its element path a level, which a button may not have. */
export function mendElementPath(editor: Editor): void {
  const container = editor.getContainer();
  const mend = () => {
    for (const step of container.querySelectorAll('[role=button][aria-level]')) step.removeAttribute('aria-level');
  };
  const observer = new MutationObserver(mend);
  observer.observe(container, { childList: true, subtree: true, attributeFilter: ['aria-level'] });
  editor.on('remove', () => observer.disconnect());
  mend();
}
