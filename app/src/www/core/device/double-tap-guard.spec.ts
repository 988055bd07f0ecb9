import { afterEach, beforeEach, expect, it } from 'vitest';
import { comeUnasked, guardAgainstDoubleTaps } from './double-tap-guard';

const SPOT = { clientX: 10, clientY: 10, bubbles: true, cancelable: true };

let list: HTMLElement;
let endGuard: () => void;

beforeEach(() => {
  list = document.body.appendChild(document.createElement('ul'));
  list.style.cssText = 'position: fixed; z-index: 9999; inset: 0 auto auto 0; margin: 0; padding: 0; list-style: none';
  endGuard = guardAgainstDoubleTaps();
});

afterEach(() => {
  endGuard();
  list.remove();
});

/** A row that goes when its button is pressed. */
function addRow(face: string): void {
  const row = list.appendChild(document.createElement('li'));
  const button = row.appendChild(document.createElement('button'));
  button.innerHTML = face;
  button.style.cssText = 'display: block; width: 40px; height: 40px';
  button.onclick = () => row.remove();
}

function press(): void {
  const target = document.elementFromPoint(SPOT.clientX, SPOT.clientY);
  target?.dispatchEvent(new PointerEvent('pointerdown', SPOT));
  target?.dispatchEvent(new MouseEvent('click', { ...SPOT, detail: 1 }));
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

it('deletes row after row at a brisk pace, and only one by a double tap', async () => {
  for (let rows = 0; rows < 5; rows++) addRow('delete');
  press();
  press();
  expect(list.children, 'after a double tap').toHaveLength(4);
  for (const left of [3, 2, 1]) {
    await pause(360);
    press();
    expect(list.children).toHaveLength(left);
  }
});

it('waits longer before it acts on something else in the same place', async () => {
  for (const face of ['delete', 'call']) addRow(face);
  press();
  await pause(50);
  press();
  expect(list.children).toHaveLength(1);
  await pause(550);
  press();
  expect(list.children).toHaveLength(0);
});

it('pays nothing for whoever presses on at a steady pace, and leaves no button dead', async () => {
  for (const face of ['Pay', 'On account']) addRow(`<span class="mdc-button__label">${face}</span>`);
  for (const left of [1, 1, 1, 1, 0]) {
    press();
    expect(list.children).toHaveLength(left);
    await pause(600);
  }
});

it('answers no question that has come up under a finger at work', async () => {
  addRow('<span class="mdc-button__label">Yes</span>');
  comeUnasked();
  for (const left of [1, 0]) {
    await pause(600);
    press();
    expect(list.children).toHaveLength(left);
  }
});
