/*
 * Checks when the guard lets a press through and when it swallows one. Buttons are stacked in one
 * corner and pressed at chosen moments: a press that got through removes its row, a swallowed one
 * leaves it, so the rows left tell the outcome. The clock is fake, which makes the gaps exact, but
 * the layout is real, as a press goes to whatever lies at its point just then. Each test has a
 * guard of its own.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { comeUnasked, guardAgainstDoubleTaps } from './double-tap-guard';

let place: HTMLElement;
let endGuard: () => void;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'setTimeout', 'setInterval', 'clearInterval'] });
  place = document.body.appendChild(document.createElement('ul'));
  place.style.cssText = 'position: fixed; z-index: 9999; inset: 0 auto auto 0; margin: 0; padding: 0; list-style: none';
  endGuard = guardAgainstDoubleTaps();
});

afterEach(() => {
  endGuard();
  place.remove();
  vi.useRealTimers();
});

/** Puts buttons on top of each other. Whichever is pressed goes, and the next one comes up in its place. */
function stack(tag: 'li' | 'div', ...faces: string[]): void {
  for (const face of faces) {
    const row = place.appendChild(document.createElement(tag));
    row.innerHTML = `<button style="display: block; width: 40px; height: 40px">${face}</button>`;
    row.onclick = () => row.remove();
  }
}

const labelled = (words: string) => `<span class="mdc-button__label">${words}</span>`;
const ICON = '<i role="img" style="display: block; height: 30px"></i>';

function press(x = 10, pointerType = 'touch'): void {
  const spot = { clientX: x, clientY: 10, bubbles: true, cancelable: true, pointerType };
  const target = document.elementFromPoint(x, 10);
  for (const event of [new PointerEvent('pointerdown', spot), new PointerEvent('click', { ...spot, detail: 1 })])
    send(target, event);
}

function send(target: Element | null, event: Event): void {
  // The browser stamps events by the real clock, which advancing the fake one does not move, so
  // the fake time is put in its place.
  Object.defineProperty(event, 'timeStamp', { value: performance.now() });
  target?.dispatchEvent(event);
}

/** Presses at these times after the first, which counts, and expects so many buttons to be left after each. */
function expectLeft(presses: Record<number, number>): void {
  const begun = performance.now();
  press();
  for (const [afterMs, left] of Object.entries(presses)) {
    // The keys count from the first press, not from the last: for 510 and 1020 the clock moves 510
    // ms twice.
    vi.advanceTimersByTime(begun + Number(afterMs) - performance.now());
    press();
    expect(place.children, `after ${afterMs} ms`).toHaveLength(left);
  }
}

// With `Pay` and `Cash`, the first press leaves one row, the one at 900 ms is swallowed and the
// one at 2000 ms, 1100 ms later, removes the last. Bare faces such as `Suit` already give way
// after 510 ms.
it.each<[does: string, tag: 'li' | 'div', faces: string[], presses: Record<number, number>]>([
  ['chooses tile after tile', 'div', ['Suit', '2 piece', 'Dry clean'], { 510: 1, 1020: 0 }],
  ['chooses one tile by each slowest double click', 'div', [...'abc'], { 490: 2, 980: 1, 1470: 1 }],
  ['chooses an hour, then its minutes', 'div', ['9', '9:10'].map(labelled), { 510: 0 }],
  ['pays nothing by a second press', 'div', ['Pay', 'Cash'].map(labelled), { 900: 1, 2000: 0 }],
  ['pays nothing by one on an icon', 'div', ['Pay', 'Cash'].map((words) => ICON + labelled(words)), { 900: 1 }],
  ['leaves no button dead', 'div', ['Pay', 'Cash'].map(labelled), { 600: 1, 1200: 1, 1800: 1, 2400: 0 }],
  ['deletes line after line, but one by a double tap', 'li', [...'abcde'], { 300: 4, 700: 3, 1100: 2, 1500: 1 }],
  ['deletes one line by the slowest double click', 'li', [...'abcd'], { 450: 3, 1250: 2, 1700: 2 }],
])('%s', (_, tag, faces, presses) => {
  stack(tag, ...faces);
  expectLeft(presses);
});

it('lets a press through to a step that only leads on', () => {
  stack('div', labelled('Continue'), labelled('Book now'));
  // The mark goes on the button in the last row. With it, a worded button takes a press after 510
  // ms, while `Cash` above still refuses one at 600.
  place.lastElementChild?.firstElementChild?.toggleAttribute('data-leads-on');
  expectLeft({ 510: 0 });
});

it('takes key after key as quickly as they come, also under one thumb', () => {
  place.style.display = 'flex';
  for (const digit of '12') place.innerHTML += `<button style="width: 20px; height: 20px">${digit}</button>`;
  let typed = '';
  place.onclick = ({ target }) => (typed += (target as Element).textContent);
  // Each key is 20 pixels wide, so x = 10 hits 1 and x = 30 hits 2. The keys stay where they are,
  // and even a repeat after 100 ms counts.
  for (const x of [10, 10, 30, 30, 10]) {
    press(x);
    vi.advanceTimersByTime(100);
  }
  expect(typed).toBe('11221');
});

it('has forgotten the place when something comes up there long after', () => {
  stack('div', labelled('Pay'));
  press();
  vi.advanceTimersByTime(12_000);
  stack('div', labelled('Pay'));
  vi.advanceTimersByTime(4000);
  press();
  expect(place.children).toHaveLength(0);
});

it('answers no question that has come up under a finger at work', () => {
  stack('div', labelled('Yes'));
  comeUnasked();
  // Nothing was pressed before, yet the press 400 ms after `comeUnasked` is swallowed; the one at
  // 800 ms counts.
  for (const left of [1, 0]) {
    vi.advanceTimersByTime(400);
    press();
    expect(place.children).toHaveLength(left);
  }
});

it('takes a press beside the last one for another, by mouse sooner than by thumb', () => {
  stack('div', ...['Continue', 'Login', 'Pay'].map(labelled));
  press();
  // Ten pixels from the first press and still on the same button: by touch this leaves both rows,
  // by mouse it removes one.
  press(20);
  expect(place.children).toHaveLength(2);
  press(20, 'mouse');
  expect(place.children).toHaveLength(1);
});

it('saves once, however quickly that is done', async () => {
  place.innerHTML = `<button>${labelled('Save')}</button>`;
  const button = place.querySelector('button')!;
  const save = vi.fn(async () => {
    button.disabled = true;
    await Promise.resolve();
    button.disabled = false;
  });
  button.onclick = save;
  press();
  // The async advance also lets the promise settle, so the button is enabled again and its
  // disabled state cannot be what stops the second press.
  await vi.advanceTimersByTimeAsync(20);
  press();
  expect(save).toHaveBeenCalledOnce();
});

it('turns page after page by an arrow that is off while each one loads', async () => {
  place.innerHTML = '<button style="width: 40px; height: 40px">›</button>';
  const arrow = place.querySelector('button')!;
  const turn = vi.fn(() => {
    arrow.disabled = true;
    setTimeout(() => (arrow.disabled = false), 400);
  });
  arrow.onclick = turn;
  press();
  await vi.advanceTimersByTimeAsync(420);
  press();
  expect(turn).toHaveBeenCalledTimes(2);
});

describe('a field that is filled in between two presses', () => {
  let field: HTMLInputElement;

  beforeEach(() => {
    field = document.body.appendChild(document.createElement('input'));
    field.focus();
    stack('div', labelled('Continue'), labelled('Login'));
    press();
  });

  afterEach(() => field.remove());

  it.each<[by: string, left: number, fill: () => void]>([
    ['its user or the browser', 0, () => document.execCommand('insertText', false, 'secret')],
    ['the page', 1, () => send(field, new Event('input', { bubbles: true }))],
    [
      'a password manager',
      0,
      () => {
        field.type = 'password';
        send(field, new Event('input', { bubbles: true }));
      },
    ],
    ['a key', 0, () => send(field, new KeyboardEvent('keydown', { key: 'a', bubbles: true }))],
  ])('by %s, leaves %i', (_, left, fill) => {
    // No time passes between the two presses, so the second row can only go because of the
    // filling.
    fill();
    press();
    expect(place.children).toHaveLength(left);
  });
});

it('presses once by an Enter that is held, and by a second one no button with words', () => {
  const enter = (repeat = false) => {
    const event = new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true, cancelable: true });
    const button = place.querySelector('button');
    button?.focus();
    send(button, event);
    // A scripted keydown does not press the button by itself, so the helper clicks it unless the
    // event has been cancelled.
    if (!event.defaultPrevented) button?.click();
  };
  stack('div', 'Suit', '2 piece', labelled('Add'));
  enter();
  enter(true);
  expect(place.children).toHaveLength(2);
  // The first of these two takes `2 piece`, which has no label; the second meets `Add` and is
  // swallowed. After another 1100 ms, Enter presses that too.
  enter();
  enter();
  expect(place.children).toHaveLength(1);
  vi.advanceTimersByTime(1100);
  enter();
  expect(place.children).toHaveLength(0);
});
