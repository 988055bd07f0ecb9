import { CONTACT_LIST_KEYS } from '@core/databases/contact-rows';
import type { Row } from '@core/storage/row';
import { dayjs } from '@core/utilities/dates';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { newGuid } from '@core/utilities/guid';
import { isSameNumber } from '@core/utilities/international-number';
import { renewFirst } from '@core/utilities/lists';
import { NameValue } from '@core/utilities/name-value';
import { fromUtcDayAnchor, type StoredDay } from '@core/utilities/stored-days';
import { latinDigits } from '@core/utilities/typed-numbers';
import { Utilities } from '@core/utilities/utilities';
import { type Observable, tap } from 'rxjs';
import { extraDataSlots, extraDataText } from '../company/extra-field';
import { Entity, filled } from '../entity';
import { parseList, parseRecord } from '../json-twins';
import { fillTags, type Tags } from '../tags/fill-tags';
import { Address, type AddressFields } from './address';
import { ContactPreferences, type StoreContactPreference, withStorePreference } from './contact-preferences';
import { type ContactTagOptions, contactTags } from './contact-tags';
import type { ContactType } from './contact-type';
import { Phone } from './phone';

/** A card kept at a processor, as the payment screens list it. */
export interface CreditCard {
  Name: string;
  Last4: string;
  Expiry: string;
  /** The processor's id of the card. */
  PayLoad: string;
  /** "Stripe", or the app name and " pay". */
  Type: string;
  /** Its pay button has been used. */
  disablePay?: boolean;
}

/** What describes the person. A further field has to be joined in `joinedContact`, and may belong to a list of `detail-fields.ts`. */
export abstract class ContactDetails extends Entity {
  ContactGroupId?: string | null;
  SearchableId = '';
  Title?: string;
  FirstName?: string;
  MiddleName?: string;
  LastName?: string;
  DisplayName?: string;
  Email?: string;
  Website?: string;
  DateOfBirth?: StoredDay | null;
  Notes = '';
  Street?: string;
  CitySuburb?: string;
  State?: string;
  ZipPostCode?: string;
  Country?: string;
  Latitude?: number | null;
  Longitude?: number | null;
  Phones?: string;
  Preferences?: string;
  ExtraData?: string;
}

/** A customer, lead, supplier, customer group, referrer or reseller. */
export class Contact extends ContactDetails {
  override Controller = 'Contacts';
  ContactId = newGuid();
  CompanyId?: string;
  /** The store where the contact was added. */
  StoreId?: string;
  ContactType?: ContactType;
  TotalPoints = 0;
  InStoreCredits = 0;
  IsDeleted?: boolean;
  /** Only in the customer app: the records that the store has merged into this one. */
  MergedIds?: string[];
  InsertDateTime = dayjs();
  InsertedByUserId?: string;
  LastEditedByUserId?: string;
  LastTransactionDateTime = dayjs();

  PhonesList = [new Phone('Mobile', '', true)];
  PhoneNums: string[] = [];
  Phone1?: string;
  Phone2?: string;
  Phone3?: string;
  /** The preferences in the current store. */
  ContactPreferences = new ContactPreferences();
  ExtraDataArray: NameValue[] = this.#emptyExtraData();
  ExtraDataValues: unknown[] = [];
  /** Of fields that were added or renamed since this till learned of them. */
  #unknownData: NameValue[] = [];
  PaymentTokens?: string;
  /** The customer's reference at each card processor, by the processor's name. */
  PaymentTokensDic: Record<string, string> = {};
  /** The older form of the Stripe reference. */
  StripeCard?: string;
  CreditCards: CreditCard[] = [];
  address = new Address();
  GroupDisplayName?: string;
  StoreName?: string;

  // Summary counters, which screens fill from the back-end.
  TransactionsCount = 0;
  TotalIncludingTax = 0;
  OutstandingBalance = 0;
  UnpaidCount = 0;
  UncollectedItems = 0;
  TotalExcludingTax = 0;
  TotalTax = 0;
  TotalPaid = 0;
  TotalItemQuantity = 0;
  TransactionsQuantity = 0;
  TotalItemCollected = 0;
  TotalSurchargeDiscount = 0;

  // Set for one rendering of a template only.
  verificationCode?: string | number;
  queueNumber?: string | number;

  /** Set for a check-in only: what a known customer has changed at the kiosk, by the name of the field. */
  typed?: Partial<Record<string, string>>;
  /** Set for a check-in only: whom the kiosk has shown, where the name on show may have been changed. */
  shownContactId?: string;

  writeExtraData(): void {
    if (!this.ExtraDataArray) return;
    this.ExtraData = extraDataText([...this.ExtraDataArray, ...this.#unknownData]);
  }

  saveContact(): Observable<Row<this> | null> {
    this.writeExtraData();
    return this.save().pipe(
      tap((reply) => {
        if (reply) this.updateFrom(filled(this.services.modelFactory.createContact(), reply));
      }),
    );
  }

  getById(): Observable<Row<Contact> | null | undefined> {
    return this.services.storageProvider.getById<Row<Contact>>(this.Controller, this.ContactId);
  }

  override get listKeys() {
    return CONTACT_LIST_KEYS;
  }

  /** The list whose JSON text is stored in `Preferences`. */
  getPreferences(): StoreContactPreference[] {
    return withStorePreference(this.Preferences, this.#preferenceStoreId(), this.ContactPreferences);
  }

  getPhoneNumber(): string {
    return this.PhonesList[0]?.Number ?? '';
  }

  /** One phone at most gets texts. */
  get textedNumber(): string | undefined {
    return this.PhonesList.find((phone) => phone.EnableTextMessage)?.Number;
  }

  /** Whatever digits a number is typed in, it is found by its Latin ones. */
  writePhones(): void {
    for (const phone of this.PhonesList) if (phone.Number) phone.Number = latinDigits(phone.Number);
    this.Phones = Utilities.stringify(this.PhonesList);
  }

  /** A new number takes the place of the first, and one that they have already comes first. The other phones stay. */
  setFirstPhone(typed: string): void {
    const countryCode = this.services.stateProvider.Store?.CountryCode;
    this.PhonesList = renewFirst(
      this.PhonesList,
      ({ Number }) => isSameNumber(Number, typed, countryCode),
      (phone = new Phone('Mobile', '', true)) => ({ ...phone, Number: typed }),
    );
    this.writePhones();
    this.#readPhones(this.Phones);
  }

  /** A stored day is shown as one, and any other text as it was typed. */
  get birthday(): string {
    const day = this.DateOfBirth;
    const text = day as unknown as string | undefined;
    return day && /^\d{4}-\d\d-\d\d/.test(String(text)) ? fromUtcDayAnchor(day).format('L') : (text ?? '');
  }

  updateAddress(address: AddressFields): void {
    const { Subpremise, StreetNumber, StreetName, CitySuburb, State, ZipPostCode, Country, Latitude, Longitude } =
      address;
    this.Street = `${Subpremise ? `${Subpremise}/` : ''}${StreetNumber ?? ''} ${StreetName ?? ''}`;
    Object.assign(this, { CitySuburb, State, ZipPostCode, Country, Latitude, Longitude });
  }

  /** A typed address is another place than the one that was picked, and the old position would send a driver there. */
  forgetPosition(): void {
    this.Latitude = this.Longitude = null;
  }

  /** @param anew once the display name has changed: no part of the old one stays */
  createNameFieldsFromDisplayName(anew = false): void {
    if (anew) this.FirstName = this.MiddleName = this.LastName = '';
    if (!this.DisplayName || this.FirstName || this.MiddleName || this.LastName) return;

    const [first, ...rest] = this.DisplayName.trim().split(' ');
    this.FirstName = first;
    if (rest.length > 1) this.MiddleName = rest.shift();
    if (rest.length > 0) this.LastName = rest.join(' ');
  }

  /** The customer's tags, for a model that fills them together with its own. */
  tags(options: ContactTagOptions = {}): Tags {
    return contactTags(this, this.services, options);
  }

  replaceTags(template: string | null | undefined, options: ContactTagOptions = {}): string {
    return fillTags(template, this.tags(options), options);
  }

  protected override rebuild(source: Partial<Contact>): void {
    const { stateProvider: state, logProvider } = this.services;
    if (!this.ExtraDataArray?.length) this.ExtraDataArray = this.#emptyExtraData();
    // `unedited` is the offline queue's own.
    this.copyFrom(source, ['ExtraDataArray', 'unedited']);

    const { Street, CitySuburb, State, ZipPostCode, Country, Latitude, Longitude } = this;
    this.address = new Address({ StreetNumber: Street, CitySuburb, State, ZipPostCode, Country, Latitude, Longitude });
    const group = source.ContactGroupId && state.contactGroups.find((row) => row.ContactId === source.ContactGroupId);
    if (group) this.GroupDisplayName = group.DisplayName;
    this.InsertDateTime = dayjs(this.InsertDateTime ?? undefined);
    this.LastTransactionDateTime &&= dayjs(this.LastTransactionDateTime);
    this.#readPaymentTokens();
    this.CreditCards = [];
    this.PhonesList = [];
    this.ContactPreferences = new ContactPreferences();

    try {
      this.#readPhones(source.Phones);
      if (state.Company && source.CompanyId === state.Company.CompanyId) {
        this.StoreName = state.Company.Stores.find((store) => store.StoreId === this.StoreId)?.Name ?? '';
      }
      this.ContactPreferences.updateFromJson(source.Preferences, this.#preferenceStoreId());
      this.#readExtraData(source.ExtraData);
    } catch (error) {
      logProvider.handleError(error);
    }
  }

  #preferenceStoreId(): string | undefined {
    return this.services.stateProvider.Store?.StoreId ?? this.StoreId;
  }

  #emptyExtraData(): NameValue[] {
    const slots = extraDataSlots(this.services.stateProvider.Company?.ExtraFields, ExtraFieldTarget.Customer);
    return slots.filter((slot, index) => slots.findIndex(({ Key }) => Key === slot.Key) === index);
  }

  #readPaymentTokens(): void {
    this.PaymentTokensDic = parseRecord<Record<string, string>>(this.PaymentTokens) ?? {};
    if (Object.keys(this.PaymentTokensDic).length > 0) return;

    const card = parseRecord<{ CustomerId?: string; customer?: string }>(this.StripeCard);
    const reference = card?.CustomerId || card?.customer;
    if (!reference) return;
    this.PaymentTokensDic = { Stripe: reference };
    this.PaymentTokens = Utilities.stringify(this.PaymentTokensDic);
  }

  #readPhones(text: string | undefined): void {
    if (!text) return;
    this.PhonesList = parseList<Phone>(text);
    // Always from the phones: contacts are searched by these, and a number that was removed must not be found.
    this.PhoneNums = this.PhonesList.map((phone) => phone.Number);
    this.Phone1 = this.Phone2 = this.Phone3 = undefined;
    Object.assign(this, Object.fromEntries(this.PhoneNums.map((number, index) => [`Phone${index + 1}`, number])));
  }

  #readExtraData(text: string | undefined): void {
    const stored = parseList<Pick<NameValue, 'Key' | 'Value'>>(text);
    for (const slot of this.ExtraDataArray) {
      const pair = stored.find(({ Key }) => Key === slot.Name);
      if (pair) slot.Value = pair.Value;
    }
    const unknown = stored.filter(({ Key }) => !this.ExtraDataArray.some(({ Name }) => Name === Key));
    if (text) this.#unknownData = unknown.map(({ Key: Name, Value }) => new NameValue({ Name, Value }));
    this.ExtraDataValues = this.ExtraDataArray.map((slot) => slot.Value ?? null);
  }
}
