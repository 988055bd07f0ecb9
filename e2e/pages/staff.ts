/*
 * Page objects for the staff's timesheet and roster, with two helpers that answer a time picker
 * and a drop-down. Both screens hand their root element to `ReportScreen`, and their own locators
 * are built from it once `super` has returned. The day and the shift editor are looked up from the
 * page instead, since they are not sought inside that root. `setTime` needs the editor open, and
 * `save` ends with it closed.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { ReportScreen } from './reports';

/** Answers the open time dialog: `pickTime(page, '17:30')`. */
export async function pickTime(page: Page, time: string): Promise<void> {
  // '17:30' gives hour '17' and minute '30'; the time must have the colon and be on the 24-hour
  // clock if the picker is.
  const [hour, minute] = time.split(':');
  const picker = page.locator('m-time-picker');
  await picker.getByLabel('Hour').fill(hour);
  await picker.getByLabel('Minute').fill(minute);
  await picker.getByRole('button', { name: 'Set time' }).click();
  await expect(picker).toBeHidden();
}

export async function pickOption(field: Locator, name: string): Promise<void> {
  await field.click();
  // The options are sought on the whole page, not inside the field.
  await field.page().getByRole('option', { name, exact: true }).click();
  await expect(field.page().getByRole('listbox')).toBeHidden();
}

export class Timesheet extends ReportScreen {
  readonly days = this.root.locator('button.list-row');
  readonly status = this.root.getByRole('alert');
  readonly day = this.root.page().locator('timeLogDetail');

  constructor(page: Page) {
    super(page.locator('employee-timesheet'));
  }

  /** In the open day, by its time: "09:00 AM". */
  log(time: string): Locator {
    return this.day.getByRole('group', { name: time });
  }
}

export class Roster extends ReportScreen {
  readonly rows = this.root.locator('tbody tr');
  readonly editor = this.root.page().locator('editSchedul');

  constructor(page: Page) {
    super(page.locator('working-hours'));
  }

  row(name: string): Locator {
    return this.rows.filter({ hasText: name });
  }

  /** The demo's weeks end on it, and nobody is rostered for it. */
  sunday(name: string): Locator {
    return this.row(name).getByRole('cell').last();
  }

  async moveWeeks(weeks: number): Promise<void> {
    // The sign gives the direction and the size the number of presses: -2 presses 'Previous week'
    // twice, and 0 does nothing.
    for (let step = 0; step < Math.abs(weeks); step++) {
      const shown = await this.root.getByRole('columnheader').last().innerText();
      await this.button(weeks > 0 ? 'Next week' : 'Previous week').click();
      // Waiting for the last heading to change keeps the next press, and the next reading of
      // `shown`, from meeting the old week.
      await expect(this.root.getByRole('columnheader').last()).not.toHaveText(shown);
    }
  }

  async setTime(shift: number, which: 'start' | 'end', time: string): Promise<void> {
    const times = this.editor.getByRole('group', { name: `Shift ${shift}` }).getByRole('button');
    await times.nth(which === 'start' ? 0 : 1).click();
    await pickTime(this.root.page(), time);
  }

  /** Saves, and answers the question about the weeks to come. */
  async save(answer?: string): Promise<void> {
    await this.editor.getByRole('button', { name: 'Save' }).click();
    // Leave `answer` out when no question is expected; the wait below would fail with one left
    // open.
    if (answer) await this.root.page().getByRole('button', { name: answer }).click();
    await expect(this.editor).toBeHidden();
  }
}
