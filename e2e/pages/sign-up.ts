/*
 * Drives the forms that lead from an e-mail address through activation to the company details, and
 * those for a password reset. `SignUpPages` keeps no state but the page, so calls must follow the
 * order in which the pages appear. `fillInCompany` and `typePassword` press no button and leave
 * the submitting to the test.
 */
import type { Page } from '@playwright/test';

export async function chooseAustralia(page: Page): Promise<void> {
  await page.getByRole('combobox', { name: 'Country' }).press('Enter');
  await page.getByRole('option', { name: 'Australia (+61)' }).first().click();
  // The next field is only filled once the list has gone from the page.
  await page.getByRole('listbox').waitFor({ state: 'detached' });
}

/** The public pages from the e-mail address to the company set-up, and those for a lost password. */
export class SignUpPages {
  constructor(readonly page: Page) {}

  heading(name: string) {
    return this.page.getByRole('heading', { name, exact: true });
  }

  button(name: string) {
    return this.page.getByRole('button', { name, exact: true });
  }

  async register(email: string): Promise<void> {
    await this.page.getByLabel('Email').fill(email);
    await this.button('Create my account').click();
  }

  async activate(code: string): Promise<void> {
    await this.page.getByLabel('Activation code').fill(code);
    await this.button('Activate my account').click();
  }

  async fillInCompany(): Promise<void> {
    await this.page.getByLabel('Full name').fill('Ann Lee');
    await this.page.getByLabel('Company name').fill('Pins & Needles');
    await chooseAustralia(this.page);
    await this.page.getByLabel('Mobile number').fill('0412 345 678');
  }

  async askForReset(userName: string): Promise<void> {
    await this.page.getByLabel('User name / Email').fill(userName);
    await this.button('Reset my password').click();
  }

  async typePassword(password: string, repeat = password): Promise<void> {
    // Labels match by part unless `exact` is set, so this would also find 'Password repeat', and
    // `fill` fails on two matches.
    await this.page.getByLabel('Password', { exact: true }).fill(password);
    await this.page.getByLabel('Password repeat').fill(repeat);
  }
}
