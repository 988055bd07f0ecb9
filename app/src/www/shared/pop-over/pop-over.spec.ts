/*
 * Checks when the pop-over opens and closes, by hover, by click, by its OK button and while
 * disabled. Each test goes through `open`, which renders the component beside a real trigger
 * button, and then alternates pointer events with `isOpenAfter`, which moves the faked clock and
 * reads the state.
 */
import { TestBed } from '@angular/core/testing';
import { render } from '@www/testing/render';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { PopOver } from './pop-over';

const card = () => document.querySelector('.pop-over');
const point = (element: Element | null, type: string, relatedTarget: Element | null = null) =>
  element?.dispatchEvent(new MouseEvent(type, { relatedTarget }));

async function open(inputs: Partial<Record<keyof PopOver, unknown>> = {}) {
  const trigger = document.createElement('button');
  const fixture = await render(PopOver, { popupTrigger: trigger, ...inputs });
  (fixture.nativeElement as HTMLElement).after(trigger);
  // The clock is faked only once rendering has been awaited, so that wait still runs on real
  // timers.
  vi.useFakeTimers();
  const isOpenAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    // The tick lets effects and the template catch up with what the timers changed, so `card()`
    // finds the drawn card afterwards.
    TestBed.tick();
    return fixture.componentInstance.popupState();
  };
  return { trigger, isOpenAfter, popOver: fixture.componentInstance };
}

describe('PopOver', () => {
  afterEach(() => void vi.useRealTimers());

  it('opens under a resting pointer, stays for the card and closes when that is left', async () => {
    const { trigger, isOpenAfter } = await open();
    point(trigger, 'mouseenter');
    expect(isOpenAfter(199)).toBe(false);
    // Leaving at 199 ms, one short of the delay, cancels the pending opening, so another 500 ms
    // bring no card.
    point(trigger, 'mouseleave');
    expect(isOpenAfter(500)).toBe(false);

    point(trigger, 'mouseenter');
    expect(isOpenAfter(200)).toBe(true);
    point(trigger, 'mouseleave', card());
    expect(isOpenAfter(0)).toBe(true);
    point(card(), 'mouseleave', trigger);
    expect(isOpenAfter(0)).toBe(false);
  });

  it.each([true, false])('opens by a click; closeOnClickOutside %s', async (closeOnClickOutside) => {
    const { trigger, isOpenAfter } = await open({ triggerByClick: true, closeOnClickOutside });
    trigger.click();
    expect(isOpenAfter(200)).toBe(true);
    // A card opened by a click stays when the pointer leaves it; only the click on the body may
    // close it.
    point(card(), 'mouseleave');
    expect(isOpenAfter(0)).toBe(true);
    document.body.click();
    expect(isOpenAfter(0)).toBe(!closeOnClickOutside);
  });

  it('closes and reports on OK', async () => {
    const { isOpenAfter, popOver } = await open({ popupState: true, okText: 'Apply' });
    const ok = vi.fn();
    popOver.okClicked.subscribe(ok);
    card()?.querySelector('button')?.click();
    expect(isOpenAfter(0)).toBe(false);
    expect(ok).toHaveBeenCalledWith(true);
  });

  it('is opened by nothing while disabled', async () => {
    // The state starts as true, yet no card is drawn, because a disabled pop-over begins closed.
    const { trigger, isOpenAfter } = await open({ popOverEnabled: false, popupState: true });
    point(trigger, 'mouseenter');
    isOpenAfter(200);
    expect(card()).toBeNull();
  });
});
