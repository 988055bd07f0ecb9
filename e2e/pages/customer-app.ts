/*
 * Takes a customer through signing up, logging in and booking. The wizard methods build on each
 * other: choosing a time checks the step, moves to the next week and then presses the slot. They
 * act on the step currently shown, so a test has to call them in the wizard's order.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';
import { CardEntry } from './card-entry';

/** The pages of a store's customer: sign-up, log-in, the home page and the two booking wizards. */
export class CustomerApp {
  readonly wizard: Locator;
  readonly step: Locator;
  readonly summary: Locator;
  readonly times: Locator;
  readonly card: CardEntry;

  constructor(readonly page: Page) {
    this.wizard = page.locator('wizard-frame');
    this.step = page.locator('wizard-bar').getByRole('heading');
    this.summary = this.wizard.getByRole('list', { name: 'Lines' });
    this.times = page.getByRole('group', { name: 'Times' }).getByRole('button');
    // The page itself is passed as the form, so the card fields are found without a dialog around
    // them.
    this.card = new CardEntry(page, page);
  }

  /**
   * `exact` applies to text only; a regular expression is matched as it is written.
   */
  button(name: string | RegExp): Locator {
    return this.page.getByRole('button', { name, exact: true });
  }

  press(name: string | RegExp): Promise<void> {
    return this.button(name).click();
  }

  field(name: string): Locator {
    return this.page.getByRole('textbox', { name, exact: true });
  }

  tab(name: string): Promise<void> {
    return this.page.getByRole('tab', { name }).click();
  }

  async logIn(userName: string, password: string): Promise<void> {
    await this.page.locator('input[name=userName]').fill(userName);
    await this.field('Password').fill(password);
    // Picks the button that submits the form, leaving out those marked as plain buttons.
    await this.page.locator('login form button:not([type=button])').click();
  }

  async signUp(email: string, name: string, password = 'first secret 1'): Promise<void> {
    await this.field('Email').fill(email);
    await this.field('Password').fill(password);
    await this.field('Full name').fill(name);
    await this.page.getByRole('checkbox', { name: 'I accept the' }).check();
    await this.press('Create my account');
  }

  async userMenu(entry: string): Promise<void> {
    await this.page.locator('button.user').click();
    await this.page.getByRole('menuitem', { name: entry }).click();
    // Until it has faded, the browser's Back would still be meant for the menu.
    await expect(this.page.getByRole('menu')).toBeHidden();
  }

  async addItems(...names: string[]): Promise<void> {
    // Names match in part, so the first hit is pressed. Giving a name twice presses it twice.
    for (const name of names) await this.page.locator('item-list').getByRole('button', { name }).first().click();
  }

  async searchAddress(street: string, suburb: string): Promise<void> {
    await this.page.getByRole('combobox', { name: 'Search address' }).fill(`${street} ${suburb}`);
    await this.page
      .getByRole('option', { name: `${suburb} NSW` })
      .first()
      .click();
  }

  /** On a phone, "Book now" comes up where "Continue" was. */
  async bookChosen(): Promise<void> {
    await this.press(/^Continue/);
    await liftFinger(this.page);
    await this.press('Book now');
  }

  /** A day of the week after the one shown, which lies wholly ahead whenever the journey runs. */
  async showNextWeek(day = 'Thu'): Promise<void> {
    // The days need only exist here, not be visible, before the week is changed.
    await this.page.getByRole('group', { name: 'Days' }).waitFor({ state: 'attached' });
    // Set up before the press so that the reply cannot slip by. Without it, the day might be
    // picked from the week being left.
    const loaded = this.page.waitForResponse((reply) => !!reply.request().postData()?.includes('GetSchedules'));
    await this.press('Next week');
    await loaded;
    await this.page.getByRole('group', { name: 'Days' }).getByRole('button', { name: day }).click();
  }

  /** By its start: "10:00 AM". */
  time(start: string): Locator {
    // The dash ties the match to the start: "10:00 AM -" is not found in "9:00 AM - 10:00 AM".
    return this.times.filter({ hasText: `${start} -` });
  }

  async chooseTime(step: string, start: string): Promise<void> {
    // Checking the title first keeps the choice from landing on an earlier step that offers times
    // too.
    await expect(this.step).toHaveText(step);
    await this.showNextWeek();
    await this.time(start).click();
  }

  expectBooked(): Promise<void> {
    return expect(this.page.getByRole('heading', { name: 'Booking successful' })).toBeVisible();
  }
}
