/*
 * Drives the real rich-text editor in a browser and checks the HTML that the field emits. Each
 * test goes through `show`, which renders the field, collects its emissions and waits until the
 * editor has started. The picture tests then use `upload`, which goes through the editor's own
 * image dialog with a made-up file.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { render, setUpWidgets } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import type { Editor } from 'hugerte';
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HtmlEditor } from './html-editor';
import { loadRichText } from './rich-text';

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * The subscription begins after rendering, so `sent` lacks the emission for the initial text and
 * holds what the test causes.
 */
async function show(contentText: string, tags: string[] = []) {
  const field = (await render(HtmlEditor, { contentText, tags })).componentInstance;
  const sent: string[] = [];
  field.contentTextChange.subscribe((html) => sent.push(html));
  const richText = await loadRichText();
  await expect.poll(() => richText.get(field.elementId())?.initialized).toBe(true);
  return { sent, editor: richText.get(field.elementId()) as Editor };
}

/**
 * The field's file chooser is an input that is clicked from code. The replaced `click` fills in
 * the file and fires `change` at once, so no system dialog opens.
 */
async function upload(picture: Blob): Promise<void> {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer();
    chosen.items.add(new File([picture], 'shop.png', { type: 'image/png' }));
    this.files = chosen.files;
    this.dispatchEvent(new Event('change'));
  });
  (await loadRichText()).activeEditor?.execCommand('mceImage');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Source|Browse/ })
    .click();
}

describe('HtmlEditor', () => {
  // On a loaded machine the editor's code takes longer than one test may.
  beforeAll(loadRichText, 60_000);
  // Otherwise the replaced `click` would stay on the prototype for later tests.
  afterEach(() => void vi.restoreAllMocks());

  it("inserts a tag at the caret and keeps the document's head", async () => {
    setUpWidgets();
    const head = '<!DOCTYPE html><html><head><style>p{color:red}</style></head><body class="mail">';
    const { sent, editor } = await show(`${head}<p>Dear !</p></body></html>`, ['Logo', 'FirstName']);
    editor.focus();
    // Puts the caret at offset 5, between the space and the exclamation mark.
    editor.selection.setCursorLocation(editor.getBody().querySelector('p')?.firstChild as Node, 'Dear '.length);
    await button('Add tag').click();
    await page.getByRole('menuitem', { name: 'FirstName' }).click();
    await expect.poll(() => sent.at(-1)).toBe(`${head}<p>Dear {FirstName}!</p></body></html>`);
  });

  // The editor would write `<P>` in lower case. The blur must therefore emit nothing, and the undo
  // must give back the original spelling, which leaves exactly two emissions.
  it('is not edited by looking at it, or once an edit has been taken back', async () => {
    setUpWidgets();
    const html = '<P>Dear <b>Ann</b><br>Bye</P>';
    const { sent, editor } = await show(html);
    editor.focus();
    editor.fire('blur');
    editor.insertContent('!');
    await expect.poll(() => sent.at(-1)).toContain('!');
    editor.undoManager.undo();
    await expect.poll(() => sent).toEqual([expect.stringContaining('!'), html]);
  });

  // The longer side shrinks from 3000 to 1000, so the height goes from 1500 to 500.
  it('uploads a picture scaled down', async () => {
    await signInTestSession();
    const { sent } = await show('');
    await expect.element(button('Add tag')).not.toBeInTheDocument();
    const canvas = new OffscreenCanvas(3000, 1500);
    canvas.getContext('2d');
    await upload(await canvas.convertToBlob());
    await expect.element(page.getByLabelText('Width')).toHaveValue('1000');
    await button('Save').click();
    await expect.poll(() => sent.at(-1)).toMatch(/<img[^>]* src="http[^"]+\/api\/images\/[\w-]{36}"[^>]* height="500"/);
  });

  // The bytes are plain text under an image's name and type, so the upload fails after a file was
  // chosen.
  it('says when a picture cannot be uploaded, and is not left busy', async () => {
    await signInTestSession();
    await show('');
    await upload(new Blob(['no picture']));
    await expect.element(page.getByText('The picture could not be uploaded.')).toBeVisible();
    expect(TestBed.inject(StateProvider).IsBusy).toBe(false);
  });
});
