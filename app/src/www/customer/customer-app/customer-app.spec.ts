import { TestBed } from '@angular/core/testing';
import { MatDialogRef } from '@angular/material/dialog';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { of, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CustomerSignupPage } from './account/customer-signup-page';
import { ManageAccount } from './account/manage-account';
import { BookingWeek } from './wizard/booking-week';

const signIn = () =>
  signInTestSession({}, [...WIDGET_PROVIDERS, BookingWeek, { provide: MatDialogRef, useValue: { close: vi.fn() } }]);
const logged = () => TestBed.inject(ErrorQueueProvider).Logs.join('\n');

it('keeps the password of a sign-up out of the log', async () => {
  await signIn();
  TestBed.inject(StateProvider).currentStoreId = crypto.randomUUID();
  await render(CustomerSignupPage);
  await page.getByLabelText('Email').fill('sam@example.com');
  await page.getByLabelText('Password').fill('hunter2hunter2');
  await page.getByLabelText('Full name').fill('Sam Lee');
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect.element(page.getByText('The store could not be found.')).toBeInTheDocument();
  expect(logged()).not.toContain('hunter2');
});

it.each([
  ['shop.example/terms', 'https://shop.example/terms'],
  [' http://shop.example/terms', 'http://shop.example/terms'],
  ['/help/terms', `${location.origin}/help/terms`],
])('leads to the terms at %j', async (TermsUrl, address) => {
  await signIn();
  Object.assign(TestBed.inject(StateProvider).Company?.CustomerAppSettings ?? {}, { TermsUrl });
  await render(CustomerSignupPage);
  await expect.element(page.getByRole('link', { name: 'terms & conditions' })).toHaveProperty('href', address);
});

it('keeps a new password out of the log, and calls no refusal a success', async () => {
  await signIn();
  vi.spyOn(TestBed.inject(EntryFormDialogProvider), 'showPasswordReset').mockReturnValue(of('hunter2hunter2'));
  await render(ManageAccount);
  await page.getByRole('button', { name: 'Reset password' }).click();
  await expect.element(page.getByText('Could not change password. Please try again.')).toBeInTheDocument();
  expect(logged()).not.toContain('hunter2');
});

it('asks for the week of the earliest time, and drops a reply that was overtaken', async () => {
  await signIn();
  const replies = [new Subject(), new Subject()];
  const send = vi.spyOn(TestBed.inject(HttpServiceProvider), 'send');
  for (const reply of replies) send.mockReturnValueOnce(reply as never);
  const week = TestBed.inject(BookingWeek);
  const search = { earliest: dayjs('2091-03-07T10:00'), userIds: ['ann'], forAppointments: true, openings: () => [] };

  const loads = [week.load(search)];
  week.selectedDate.update((date) => date?.add(1, 'week'));
  loads.push(week.load(search));
  const reply = { ScheduleRanges: [{ UserId: 'ann', DayOfWeek: 1 }], Bookings: [] };
  for (const index of [1, 0]) {
    replies[index].next({ reply });
    await loads[index];
  }

  expect(send.mock.calls[0][0].path).toContain('fromDate=2091-03-05');
  expect(week.daySchedules()[0].StartDate.format('YYYY-MM-DD')).toBe('2091-03-12');
});
