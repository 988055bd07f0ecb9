import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { comeUnasked, guardAgainstDoubleTaps } from './double-tap-guard';

const SPOT = { clientX: 10, clientY: 10, bubbles: true, cancelable: true };

let list: HTMLElement;
let endGuard: () => void;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'cancelAnimationFrame', 'setTimeout'] });
  list = document.body.appendChild(document.createElement('ul'));
  list.style.cssText = 'position: fixed; z-index: 9999; inset: 0 auto auto 0; margin: 0; padding: 0; list-style: none';
  endGuard = guardAgainstDoubleTaps();
});

afterEach(() => {
  endGuard();
  list.remove();
  vi.useRealTimers();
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
  for (const event of [new PointerEvent('pointerdown', SPOT), new MouseEvent('click', { ...SPOT, detail: 1 })]) {
    Object.defineProperty(event, 'timeStamp', { value: performance.now() });
    target?.dispatchEvent(event);
  }
}

const labelled = (words: string) => `<span class="mdc-button__label">${words}</span>`;

/** Presses at these times after the first, which counts, and expects so many rows to be left after each. */
function expectLeft(presses: [afterMs: number, left: number][]): void {
  const begun = performance.now();
  press();
  for (const [afterMs, left] of presses) {
    vi.advanceTimersByTime(begun + afterMs - performance.now());
    press();
    expect(list.children, `after ${afterMs} ms`).toHaveLength(left);
  }
}

it('deletes row after row at a brisk pace, and only one by a double tap', () => {
  for (let rows = 0; rows < 5; rows++) addRow('delete');
  expectLeft([
    [300, 4],
    [700, 3],
    [1100, 2],
    [1500, 1],
  ]);
});

it('deletes one row by the slowest double click, and the next by another press', () => {
  for (let rows = 0; rows < 4; rows++) addRow('delete');
  expectLeft([
    [450, 3],
    [1250, 2],
    [1700, 2],
  ]);
});

it('presses nothing else by the slowest double click', () => {
  for (const face of ['delete', 'call', 'close']) addRow(face);
  expectLeft([
    [50, 2],
    [480, 2],
    [850, 1],
  ]);
});

it('presses a new icon in the same place once it could be seen', () => {
  for (const face of ['delete', 'call']) addRow(face);
  expectLeft([[510, 0]]);
});

it('pays nothing for whoever presses on at a steady pace, and leaves no button dead', () => {
  for (const face of ['Pay', 'On account']) addRow(labelled(face));
  expectLeft([
    [600, 1],
    [1200, 1],
    [1800, 1],
    [2400, 0],
  ]);
});

it('has forgotten the place when something comes up there long after', () => {
  addRow(labelled('Pay'));
  press();
  vi.advanceTimersByTime(12_000);
  addRow(labelled('Pay'));
  vi.advanceTimersByTime(4000);
  press();
  expect(list.children).toHaveLength(0);
});

it('answers no question that has come up under a finger at work', () => {
  addRow(labelled('Yes'));
  comeUnasked();
  for (const left of [1, 0]) {
    vi.advanceTimersByTime(600);
    press();
    expect(list.children).toHaveLength(left);
  }
});
