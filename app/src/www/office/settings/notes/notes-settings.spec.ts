/*
 * Runs the notes page in a browser against a test backend. Each test opens the page through
 * openNotes and then compares three things: the notes in the state, the notes the backend has
 * stored, and the calls that reached it. Covered are the normal round of adding, editing and
 * deleting, a save that is still under way when the user goes on, and calls that do not succeed.
 */
import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { NotesSettings } from './notes-settings';

/**
 * The exact match matters: otherwise 'Add' would also find 'Add new note'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const editor = () => page.getByRole('textbox', { name: 'Note' });

/**
 * The store has to be in the state before the page is rendered, because the page selects its first
 * note on construction. The helpers read anew at each call, while before keeps the texts as they
 * were at the start.
 */
async function openNotes() {
  const { backend, loaded } = await signInTestSession({}, WIDGET_PROVIDERS);
  const state = TestBed.inject(StateProvider);
  state.Store = filled(TestBed.inject(ModelFactory).createStore(), loaded.Store);
  const listed = () => state.Store?.Notes.map((note) => note.Copy) ?? [];
  const stored = async () => (await backend.records('Notes', backend.storeId)).map((note) => note['Copy']);
  const writes = async () => (await backend.calls('Notes')).map(({ method, path }) => `${method} ${path}`);
  await render(NotesSettings);
  return { backend, state, listed, stored, writes, before: listed() };
}

describe('NotesSettings', () => {
  it('adds, edits and deletes a note', async () => {
    const { listed, stored, writes, before } = await openNotes();
    await button('Add new note').click();
    await page.getByRole('dialog').getByRole('textbox').fill('Cold wash');
    await button('Add').click();
    await expect.element(button('Cold wash')).toHaveAttribute('aria-current', 'true');

    // An empty note is refused with a message. No call is made for it, which the list of writes at
    // the end confirms by holding a single PUT.
    await editor().fill('');
    await button('Save').click();
    await expect.element(page.getByText('Please enter all required data')).toBeVisible();
    await editor().fill('Hand wash');
    await button('Save').click();
    await expect.element(button('Hand wash')).toBeVisible();
    expect(await stored()).toEqual([...before, 'Hand wash']);

    // The new note was appended, so the last delete button is its own. After the deletion the
    // editor falls back to the first note.
    await button('Delete note').last().click();
    await expect.element(editor()).toHaveValue(before[0]);
    expect([listed(), await stored()]).toEqual([before, before]);
    expect(await writes()).toEqual([
      'POST Notes',
      'PUT Notes/1',
      expect.stringMatching(/^DELETE Notes\/[\da-f-]{36}$/),
    ]);
  });

  it('saves once, into the edited note, although Save is tapped again and another note is chosen', async () => {
    const { backend, listed, writes, before } = await openNotes();
    // Holding the call keeps the first save unanswered while the second tap and the change of note
    // take place.
    await backend.hold({ path: 'Notes' });
    await editor().fill('Changed');
    await button('Save').dblClick();
    await button(before[1]).click();
    await expect.element(editor()).toHaveValue(before[1]);
    await backend.release();

    // The first note was selected on opening, so the text belongs at index 0, although the second
    // note is on screen when the answer arrives. The double click must have led to one write only.
    await expect.poll(listed).toEqual(before.with(0, 'Changed'));
    expect(await writes()).toHaveLength(1);
  });

  // Both kinds of trouble have to end alike: a message appears, the typed text stays in the
  // editor, and the list is unchanged.
  it.each(['fails', 'is offline'])('keeps the list and the edit when the call %s', async (trouble) => {
    const { backend, state, listed, before } = await openNotes();
    // Without this the test would sit through the pauses between repeated attempts.
    skipResendPauses();
    if (trouble === 'fails') await backend.fail({ path: 'Notes' });
    else TestBed.inject(ConnectionStatusProvider).IsOnline = false;

    await editor().fill('Changed');
    await button('Save').click();
    await expect.element(page.getByText(/Could not save/)).toBeVisible();
    await expect.element(editor()).toHaveValue('Changed');
    await button('Delete note').first().click();
    await expect.element(page.getByText(/Could not delete/)).toBeVisible();
    // IsBusy is checked as well, since a failed call must not leave the app marked as busy.
    expect([listed(), state.IsBusy]).toEqual([before, false]);
  });
});
