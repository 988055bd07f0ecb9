import { afterEveryRender, DestroyRef, inject } from '@angular/core';

const CONTROLS = 'button, a[href], input, select, textarea, [tabindex="0"]';

interface KeyPress {
  control: Element;
  /** From the inside out, up to the page or the dialog. */
  frames: Element[];
  /** The controls that stood behind it. */
  followers: Set<Element>;
}

/**
 * A control that is pressed with a key may leave the page by that: a deleted line, a choice that leads to the next, the
 * PIN pad. The browser would begin at the top again; here the focus goes on with what stands in its place.
 */
export function keepFocus(page: () => HTMLElement): void {
  const ended = new AbortController();
  inject(DestroyRef).onDestroy(() => ended.abort());
  let press: KeyPress | undefined;

  const note = (event: MouseEvent) => {
    const control = event.target instanceof Element ? event.target.closest(CONTROLS) : null;
    press = control && !event.detail ? pressOf(control, [page(), ...openDialogs()]) : undefined;
  };
  addEventListener('click', note, { capture: true, signal: ended.signal });

  afterEveryRender({
    read: () => {
      if (document.activeElement !== document.body) return;
      // A button that is off while its work goes on gets the focus back.
      if (press?.control.isConnected && !isReachable(press.control)) return;
      const root = openDialogs().at(-1) ?? page();
      (successorOf(press, root) ?? root).focus({ preventScroll: true });
    },
  });
}

const openDialogs = () => [...document.querySelectorAll<HTMLElement>('mat-dialog-container')];
const isReachable = (control: Element) => control.checkVisibility() && !control.matches(':disabled, [inert] *');
const controlsIn = (frame: Element) => [...frame.querySelectorAll<HTMLElement>(CONTROLS)].filter(isReachable);

function pressOf(control: Element, roots: Element[]): KeyPress {
  const frames: Element[] = [];
  let frame = control.parentElement;
  for (; frame && !roots.includes(frame); frame = frame.parentElement) frames.push(frame);
  const controls = [...(frame?.querySelectorAll(CONTROLS) ?? [])];
  return { control, frames, followers: new Set(controls.slice(controls.indexOf(control))) };
}

function successorOf(press: KeyPress | undefined, root: Element): HTMLElement | undefined {
  const frame = press?.frames.find((candidate) => root.contains(candidate) && controlsIn(candidate).length);
  if (!press || !frame) return undefined;
  const controls = controlsIn(frame);
  return controls.find((control) => press.followers.has(control)) ?? controls[0];
}
