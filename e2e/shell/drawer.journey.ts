/*
 * Points the register's cash drawer at the test printer, presses the button, and expects exactly
 * one print job whose hex holds 1b and then 70.
 */
import { expect, test } from '../desktop/fixtures';

test("the toolbar opens the register's cash drawer", async ({ backend, printer, signIn, shell }) => {
  await backend.patch('Registers', 'Front counter', {
    CashDrawerConnectedToPrinter: printer.address,
    CashDrawerConnectedToPrinterInterface: 2,
  });
  await signIn();
  await shell.toolbar.getByRole('button', { name: 'Open drawer' }).click();
  await expect.poll(() => printer.hexJobs()).toEqual([expect.stringMatching(/1b ?70/i)]);
});
