import { afterEveryRender, DestroyRef, inject } from '@angular/core';

const CONTROLS = 'button, a[href], input, select, textarea, [tabindex="0"]';
/** The last of them is where its user works. */
const ROOTS = '#appcontainer, .main-content, mat-dialog-container';
/** The part of a page in which its work begins. It takes the focus itself: an Enter presses nothing, no keyboard opens. */
const START = '[cdkFocusInitial]';

interface KeyPress {
  control: Element;
  /** From the inside out, below the page or the dialog. */
  frames: Element[];
  /** The controls that stood behind it. */
  followers: Set<Element>;
}

/**
 * A control that is pressed with a key may leave the page by that: a deleted line, a choice that leads to the next, the
 * PIN pad. The browser would begin at the top again; here the focus goes on with what stands in its place, or where the
 * next page begins. A page that is framed in another site leaves the focus there.
 */
export function keepFocus(): void {
  const ended = new AbortController();
  inject(DestroyRef).onDestroy(() => ended.abort());
  let press: KeyPress | undefined;
  let successor: HTMLElement | undefined;

  const note = (event: MouseEvent) => {
    const control = event.target instanceof Element ? event.target.closest(CONTROLS) : null;
    press = control && !event.detail ? pressOf(control) : undefined;
  };
  addEventListener('click', note, { capture: true, signal: ended.signal });

  afterEveryRender({
    read: () => {
      const focused = document.activeElement;
      const root = [...document.querySelectorAll<HTMLElement>(ROOTS)].at(-1);
      // Nothing there takes the focus while a sale is being saved. It comes back afterwards.
      if (!root || root.closest('[inert]') || (window.self !== window.top && !document.hasFocus())) return;
      const start = () => reachable(root, START)[0];
      // A page may be drawn a moment after it has been opened.
      if (focused === root) return start()?.focus({ preventScroll: true });
      if (!focused?.contains(root)) {
        // The user has gone on by themselves since.
        if (focused !== press?.control && focused !== successor) press = undefined;
        return;
      }
      // A button that is off while its work goes on gets the focus back.
      if (press?.control.isConnected && !isReachable(press.control)) return;
      successor = successorOf(press, root) ?? start() ?? root;
      successor.focus({ preventScroll: true });
    },
  });
}

const isReachable = (control: Element) => control.checkVisibility() && !control.matches(':disabled, [inert] *');
const reachable = (frame: Element, selector: string) =>
  [...frame.querySelectorAll<HTMLElement>(selector)].filter(isReachable);

function pressOf(control: Element): KeyPress {
  const frames: Element[] = [];
  let frame = control.parentElement;
  for (; frame && !frame.matches(`.page, ${ROOTS}`); frame = frame.parentElement) frames.push(frame);
  const controls = [...(frame?.querySelectorAll(CONTROLS) ?? [])];
  return { control, frames, followers: new Set(controls.slice(controls.indexOf(control))) };
}

function successorOf(press: KeyPress | undefined, root: Element): HTMLElement | undefined {
  for (const frame of press?.frames ?? []) {
    const controls = root.contains(frame) ? reachable(frame, CONTROLS) : [];
    if (controls.length) return controls.find((control) => press?.followers.has(control)) ?? controls[0];
  }
  return undefined;
}
