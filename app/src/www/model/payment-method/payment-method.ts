import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import type { ContactType } from '../contact/contact-type';
import { Entity } from '../entity';
import { parseList, parseRecord } from '../json-twins';
import { currentDateTags } from '../tags/common-tags';
import { Encoders } from '../tags/encoders';
import { fillTags } from '../tags/fill-tags';
import type { Breakup } from './breakup';
import type { PaymentProcessor, ProcessorSettings } from './payment-processor';

export enum PaymentMethodUse {
  Payments = 0,
  Loyalty = 10,
  StoreCredit = 20,
}

/** The items that are added to a sale when it is paid by the method, such as a card fee. */
export class AutoAddItemSettings {
  ItemIds: string[] = [];
  /** The cashier is asked first. */
  Confirmation?: boolean;
}

export function autoAddedIds(method: PaymentMethod | null | undefined): string[] {
  return method?.AutoAddItemSettings?.ItemIds ?? [];
}

/** Whether a processor moves the money, so that a payment cannot simply be taken off the sale again. */
export function isCardMethod(method: PaymentMethod | undefined): boolean {
  return !!(method?.Processor || method?.StripeUserId || method?.EcommerceRegisterId);
}

/** It pays with the customer's points or credit. */
export function spendsBalance(method: PaymentMethod | undefined): boolean {
  return !!method?.LoyaltyPointClaimRatio || method?.UsedFor === PaymentMethodUse.StoreCredit;
}

/** A way of paying that a store offers. */
export class PaymentMethod extends Entity {
  override Controller = 'PaymentMethods';
  declare PaymentMethodId: string;
  declare Name: string;
  StoreId?: string;
  UsedFor = PaymentMethodUse.Payments;
  AccountCode = '';
  /** Points earned for each unit of money paid. */
  LoyaltyPointCollectionRatio?: number;
  /** Points taken for each unit of money paid with points. */
  LoyaltyPointClaimRatio?: number;
  StripeUserId?: string | null;
  /** Marks the method that the public pay pages use. */
  EcommerceRegisterId?: string | null;
  EnableTipping?: boolean;

  LoyaltyContactTypes?: string;
  LoyaltyContactTypesList: ContactType[] = [];
  Breakup?: string | null;
  BreakupArray: Breakup[] = [];
  Processor?: string | null;
  ProcessorSettings?: ProcessorSettings;
  AutoAddItemSettingsJson?: string;
  AutoAddItemSettings = new AutoAddItemSettings();

  /** A processor's settings are of no use to another. */
  override get inseparable() {
    return [['Processor']];
  }

  override get listKeys() {
    return { Breakup: 'Name' };
  }

  override writeTexts(): void {
    const breakups = this.BreakupArray.map(({ Name, Values }) => ({
      Name,
      Values: Values.map((value) => value.NumberValue2 ?? 0),
    }));
    this.LoyaltyContactTypes = Utilities.stringify(this.LoyaltyContactTypesList);
    this.AutoAddItemSettingsJson = Utilities.stringify(this.AutoAddItemSettings);
    this.Breakup = breakups.length ? Utilities.stringify(breakups) : null;
  }

  /** Fills the processor's post data in place. The result holds credentials: never log it. */
  replaceProcessorTags(
    amount: number,
    processor: Pick<PaymentProcessor, 'PaymentsPostData'>,
    transaction: { TransactionId: string },
  ): string {
    const { logProvider, stateProvider } = this.services;
    logProvider.log(`Pricessing payment of ${amount} through ${this.Name}`);
    logProvider.log('Replacing payment processor post data with setting fields');

    const asText = { encoder: Encoders.text };
    const settings = Object.fromEntries((this.ProcessorSettings?.Settings ?? []).map(({ Key, Value }) => [Key, Value]));
    const tags = {
      Amount: Utilities.roundCurrency(amount),
      SoftwareVersion: stateProvider.version,
      TransactionId: transaction.TransactionId,
      ...currentDateTags(),
    };
    processor.PaymentsPostData = fillTags(fillTags(processor.PaymentsPostData, settings, asText), tags, asText);
    return processor.PaymentsPostData;
  }

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    this.LoyaltyContactTypesList = parseList<ContactType>(this.LoyaltyContactTypes);
    this.AutoAddItemSettings = Object.assign(new AutoAddItemSettings(), parseRecord(this.AutoAddItemSettingsJson));
    this.BreakupArray = parseList<{ Name: string; Values?: string[] }>(this.Breakup).map(({ Name, Values = [] }) =>
      Object.assign(this.services.modelFactory.createBreakup(), { Name, Values: Values.map(uncounted) }),
    );

    const processor = parseRecord<{ Key: string; Value?: string }>(this.Processor);
    this.ProcessorSettings = processor && { PaymentProcessorId: processor.Key, Settings: parseList(processor.Value) };
  }
}

function uncounted(denomination: string): NameValue {
  return new NameValue({ Name: denomination, NumberValue: 0, NumberValue2: Number(denomination) });
}
