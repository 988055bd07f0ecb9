export const OWN_PAY_PROCESSOR_ID = '46ac4120-b975-42d8-aea6-a8c7dd270ccb';
export const STRIPE_PROCESSOR_ID = '8f3c9a5e-21d4-4c6b-9b7e-3d5a1f0c57e1';

/** The card processors that the service works with. `ExtraFields` names the settings that each one asks for. */
export const PAYMENT_PROCESSORS = [
  {
    Id: 1,
    PaymentProcessorId: '5b0d7c1e-6a43-4f0b-8d52-91c7e3a4b6f8',
    Name: 'Countertop terminal',
    ShortName: 'Countertop',
    ExtraFields: JSON.stringify(['TerminalId']),
  },
  {
    Id: 2,
    PaymentProcessorId: OWN_PAY_PROCESSOR_ID,
    Name: 'Vendaro Pay',
    ShortName: 'Vendaro',
    ExtraFields: JSON.stringify(['MerchantAccount', 'TerminalId']),
  },
];
