/** The keys of the session table. The numbers are stored on devices, and the desktop shell knows some of them. */
export enum LocalKey {
  Jwt = 0,
  /** Milliseconds since 1970, as text. */
  TokenExpiry = 1,
  CurrentRegisterId = 2,
  CurrentUserId = 3,
  Culture = 4,
  StoreId = 5,
  RedirectPath = 6,
  StripeUserId = 7,
  StripePaymentMethodId = 8,
  CompanyId = 9,
  TutorialAtStartup = 10,
  Role = 11,
  RefreshToken = 12,
  TrustedDevice = 14,
  ResellerUserId = 18,
  UnsavedRegister = 19,
  /** Kept in the company's table `Locals`. */
  ContactsRevision = 20,
  SelectedCamera = 21,
  LastSoftwareVersion = 22,
  LedgerCutoverSeen = 23,
  /** Kept in the company's table `Locals`: what queued sales have moved on the local balances. */
  AppliedLedgers = 24,
  InterruptedWork = 25,
  OpenSummaries = 26,
  /** Kept in the company's table `Locals`: route credit that is paid, and whose invoice has yet to arrive. */
  UnrecordedRouteCredit = 30,
  /** Kept in the company's table `Locals`: the rows of a customer import that is under way or was cut short. */
  UnfinishedImport = 31,
  /** Kept in the company's table `Locals`, until the contacts of an earlier version are found by their phones' digits. */
  ContactsWithoutDigits = 32,
  /** What the device's customers have been given, until the staff take it back. */
  Kiosk = 33,
}
