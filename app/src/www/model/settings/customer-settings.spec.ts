/*
 * Pins down the stored form of the customer-facing settings and how it is read back. The first
 * test compares whole JSON strings, so moving, adding or renaming a field with a default makes it
 * fail. The second goes through a store, whose settings arrive as a JSON text.
 */
import { Utilities } from '@core/utilities/utilities';
import { expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';

it('writes new settings with their defaults, and each field in its place', () => {
  const { factory } = entityWorld();
  const NO_DELAY = json(factory.createDelay());
  expect(Utilities.stringify(factory.createAppointmentSettings())).toBe(
    '{"Controller":"AppointmentSettingsBase","ChargeInAdvance":true,"AllowSelectingItems":true,"AutoSelectStaff":true,' +
      '"ShowSelectedStaff":true,"Confirmation":true,"Layouts":[],"Actions":[],"AutoAddItems":[],"Users":[],' +
      `"BookingOffset":${NO_DELAY},"CancellationOffset":${NO_DELAY},"Interval":15,"SaveCard":false}`,
  );
  expect(Utilities.stringify(factory.createPickupDeliverySettings())).toBe(
    '{"Controller":"PickupDeliverySettingsBase","ChargeInAdvance":true,"AllowSelectingItems":true,"Confirmation":true,' +
      `"Layouts":[],"Actions":[],"Users":[],"AutoAddItems":[],"PickupOffset":${NO_DELAY},"DeliveryOffset":${NO_DELAY},` +
      `"CancellationOffset":${NO_DELAY},"Interval":15,"SaveCard":false}`,
  );
  // Only the keys are compared, since the theme values come from the application's state.
  // EnforcePhone and EnforceAddress are missing because JSON leaves out undefined fields.
  expect(Object.keys(JSON.parse(Utilities.stringify(factory.createCustomerAppSettings())) as object)).toEqual([
    'Controller',
    'EnableBooking',
    'EnablePickupDelivery',
    'HomePageTemplateId',
    'Theme',
    'ThemeType',
    'TermsUrl',
    'PrivacyUrl',
    'Actions',
  ]);
});

it('reads stored settings over the defaults, and drivers in their older form', () => {
  const { factory } = entityWorld();
  const { PickupDeliverySettings: settings } = filled(factory.createStore(), {
    PickupDeliverySettingsJson: json({
      Interval: 60,
      Users: ['ann', { UserId: 'bob', Coverage: [{ lat: 1, lng: 2 }] }],
    }),
  });
  // Interval is stored and replaces the default of 15; ChargeInAdvance is not stored and stays
  // true.
  expect(settings).toMatchObject({ Interval: 60, ChargeInAdvance: true });
  // 'ann' is in the older form, a bare id. Both drivers get the default capacity of 1, and only
  // 'bob' has an area.
  expect(settings.Users).toEqual([
    { UserId: 'ann', Coverage: [], IntervalCapacity: 1 },
    { UserId: 'bob', Coverage: [{ lat: 1, lng: 2 }], IntervalCapacity: 1 },
  ]);
});
