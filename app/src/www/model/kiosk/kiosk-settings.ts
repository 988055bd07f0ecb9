import { Entity } from '../entity';
import type { ModelFactory } from '../model-factory';
import type { EntryField } from './entry-field';
import { ActionButton, type KioskPage } from './kiosk-page';

/** How a customer identifies at the kiosk. */
export abstract class KioskIdentification {
  matchByPhone = true;
  /** Whether phone and e-mail must both match. */
  andor: 'and' | 'or' = 'and';
  matchByEmail = false;
  /** Empty when no verification code is sent, as for the e-mail. */
  phoneVerificationTemplateId = '';
  emailVerificationTemplateId = '';
  phoneField: EntryField;
  emailField: EntryField;

  constructor(modelFactory: ModelFactory) {
    this.phoneField = modelFactory.createEntryField('number', 'Phone', 'Phone', '');
    this.emailField = modelFactory.createEntryField('email', 'Email', 'Email', '');
  }
}

export class KioskCollectionSettings extends KioskIdentification {
  paymentCompletedButton = new ActionButton('Payment completed');
}

export class KioskCheckInSettings extends KioskIdentification {
  checkInButton = new ActionButton('Check in');
}

function completed<T extends KioskIdentification>(stored: T | null, defaults: T, button: keyof T): T {
  if (!stored) return defaults;
  for (const part of ['phoneField', 'emailField', button] as const) stored[part] ??= defaults[part];
  return stored;
}

/** Once filled from JSON, the fields are plain data: validate on a fresh `EntryField` filled from the stored one. */
export class KioskSettings extends Entity {
  override Controller = 'KioskSettingsBase';
  displayNameLabel = 'Full name';
  separateFirstLastName = false;
  firstNameLabel = 'First name';
  lastNameLabel = 'Last name';
  checkInButtonLabel = 'Check-In';
  collectionButtonLabel = 'Collection';
  keyboard: 'QWERTY' | 'ABC' = 'QWERTY';
  alphaNumbericKeyboardZoom = 1;
  numbericKeyboardZoom = 1;
  timeoutSecs = 50;
  menuPageContent = '';
  pages: KioskPage[] = [];
  checkinFormHeader = 'Please fill-in the form and click "Check-In"';
  checkinSearchHeader = 'Please enter your phone / email';
  transactionSearchHeader = 'Please enter your order number and phone/email';
  terms = '';
  collectionSettings = new KioskCollectionSettings(this.services.modelFactory);
  checkInSettings = new KioskCheckInSettings(this.services.modelFactory);
  /** Further fields asked at check-in. */
  customerFields: EntryField[] = [];
  /** Without one, the kiosk is left without a PIN. */
  exitPin?: string;
  logo?: string;
  address?: string;
  phone?: string;
  enableCheckIn?: boolean;
  enableCollection?: boolean;

  /** A document from an earlier version may lack a box or a button. */
  protected override rebuild(source: object): void {
    const { checkInSettings, collectionSettings } = this;
    this.copyFrom(source);
    this.checkInSettings = completed(this.checkInSettings, checkInSettings, 'checkInButton');
    this.collectionSettings = completed(this.collectionSettings, collectionSettings, 'paymentCompletedButton');
  }
}
