export const OWN_PAY_PROCESSOR_ID = '46ac4120-b975-42d8-aea6-a8c7dd270ccb';

/** The card processors that the service works with. `ExtraFields` names the settings that each one asks for. */
export const PAYMENT_PROCESSORS = [
  {
    Id: 1,
    PaymentProcessorId: '5b0d7c1e-6a43-4f0b-8d52-91c7e3a4b6f8',
    Name: 'Countertop terminal',
    ExtraFields: JSON.stringify(['TerminalId']),
  },
  {
    Id: 2,
    PaymentProcessorId: OWN_PAY_PROCESSOR_ID,
    Name: 'Vendaro Pay',
    ExtraFields: JSON.stringify(['MerchantAccount', 'TerminalId']),
  },
];
