import { RecipientType } from '@model/templates/recipient-type';

/** Only a roster offers it; the senders have no rule for it, because a roster always goes to its user. */
const EMPLOYEE = 40;

const ABOUT_A_CUSTOMER = ['Bulk invoice', 'Customer', 'Transaction', 'Customer transactions list', 'Store credit'];

/** The recipients on offer for a template type, given by its label. */
export function recipientOptions(templateType: string, tracksProgress: boolean): { value: number; text: string }[] {
  const isTransaction = templateType === 'Transaction';
  const isRoster = templateType === 'Employee Schedule / Roster';
  const hasStaff = isTransaction && tracksProgress;
  const options: [value: number, text: string, isOffered: boolean][] = [
    [RecipientType.Default, ABOUT_A_CUSTOMER.includes(templateType) ? 'Customer' : 'No recipient', true],
    [RecipientType.Custom, 'Custom recipient', true],
    [RecipientType.EnterOnUse, 'Enter recipient when used', isTransaction || isRoster],
    [RecipientType.AllocatedTo, 'User booked/allocated to', hasStaff],
    [RecipientType.PickupBy, 'User allocated for pickup', hasStaff],
    [RecipientType.DeliveryBy, 'User allocated for delivery', hasStaff],
    [EMPLOYEE, 'Employee / User', isRoster],
  ];
  return options.flatMap(([value, text, isOffered]) => (isOffered ? { value, text } : []));
}
