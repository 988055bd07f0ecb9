/*
 * Drives the customer kiosk through its buttons, text boxes and on-screen keys. The longer flows
 * chain two steps: a click on a button by its accessible name, and typing that taps one on-screen
 * key per character. No screen state is kept here, so a flow such as the order search must begin
 * where its first button can be reached. Starting and going home end by waiting for the menu, so
 * the next step can follow at once.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';

/** The kiosk as a customer meets it: every text goes through the on-screen keyboard. */
export class KioskPage {
  readonly menu: Locator;
  readonly keyboard: Locator;
  readonly messages: Locator;
  readonly exitPad: Locator;

  constructor(readonly page: Page) {
    this.menu = page.locator('kiosk-menu');
    this.keyboard = page.getByRole('group', { name: 'Keyboard' });
    this.messages = page.locator('kiosk-form').getByRole('alert');
    this.exitPad = page.getByRole('group', { name: 'Exit PIN' });
  }

  /** From the start card. */
  async start(): Promise<void> {
    await this.press('START KIOSK');
    await this.press('Enter Kiosk Mode');
    await expect(this.menu).toBeAttached();
  }

  press(name: string): Promise<void> {
    // Where several buttons share the name, the last in document order is pressed.
    return this.page.getByRole('button', { name, exact: true }).last().click();
  }

  box(name: string): Locator {
    return this.page.getByRole('textbox', { name, exact: true });
  }

  heading(name: string): Locator {
    return this.page.getByRole('heading', { name });
  }

  /** Adds to what the box holds. "\b" is the backspace key. */
  async type(box: string, text: string): Promise<void> {
    // The keys are looked up inside the virtual-input that holds this box, so another box's
    // keyboard is never tapped.
    const keys = this.page.locator('virtual-input', { has: this.box(box) }).locator('virtual-keyboard');
    const key = (name: string) => keys.getByRole('button', { name, exact: true });
    await this.box(box).waitFor();
    // Whoever types has seen the box.
    await liftFinger(this.page);
    await this.box(box).click();
    await keys.waitFor();
    for (const character of text) {
      // Space and backspace have named keys; other characters are their own key's name, so "a b"
      // taps a, space, b.
      const name = { ' ': 'space', '\b': 'Backspace' }[character] ?? character;
      // Shift is pressed only if no key with the capital's name is there yet.
      if (/[A-Z]/.test(character) && !(await key(name).count())) await key('Shift').click();
      await key(name).click();
    }
  }

  async goHome(): Promise<void> {
    await this.press('Home');
    await expect(this.menu).toBeAttached();
  }

  async findCustomer(phone: string): Promise<void> {
    await this.press('Check-In');
    await this.type('Phone', phone);
    await this.press('Continue');
  }

  async acceptAndCheckIn(): Promise<void> {
    await this.page.getByRole('checkbox', { name: 'I accept the terms' }).check();
    await this.press('Check in');
  }

  async findOrder(number: string, phone: string): Promise<void> {
    await this.press('Collection');
    await this.type('Enter order number', number);
    await this.type('Phone', phone);
    await this.press('Search');
  }

  /** As the staff do. */
  async leave(pin = '2468'): Promise<void> {
    await this.tapBlank(10);
    await this.type('Pin', pin);
    await this.press('OK');
  }

  /** The taps are sent together, so that a busy machine cannot stretch them. */
  async tapBlank(times: number): Promise<void> {
    await liftFinger(this.page);
    const shop = await this.page.locator('kiosk header .grow').boundingBox();
    // Near the header element's right end: x 100 and width 300 give a click at 395.
    await this.page.mouse.click((shop?.x ?? 0) + (shop?.width ?? 0) - 5, shop?.y ?? 0, { clickCount: times });
  }
}
