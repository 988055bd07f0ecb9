import { Entity } from '../entity';

export const OwnPayProcessorId = '46ac4120-b975-42d8-aea6-a8c7dd270ccb';
export const StripeProcessorId = '8f3c9a5e-21d4-4c6b-9b7e-3d5a1f0c57e1';

/** A card processor that the back-end knows. */
export class PaymentProcessor extends Entity {
  override Controller = 'PaymentProcessor';
  declare PaymentProcessorId: string;
  declare Name: string;
  ShortName?: string;
  /** JSON text of the names of the processor's settings. */
  ExtraFields?: string;
  /** The template of a payment request's body. */
  PaymentsPostData?: string;
}

/** A payment method's account at its processor. */
export interface ProcessorSettings {
  PaymentProcessorId: string;
  Settings: { Key: string; Value: string }[];
}

export function processorOf(
  { ProcessorSettings }: { ProcessorSettings?: ProcessorSettings },
  processors: readonly PaymentProcessor[],
): PaymentProcessor | undefined {
  return processors.find(({ PaymentProcessorId }) => PaymentProcessorId === ProcessorSettings?.PaymentProcessorId);
}

/** A method's `Processor` text: JSON whose `Value` is itself the JSON text of the settings. */
export function processorText({ PaymentProcessorId, Settings }: ProcessorSettings): string {
  return JSON.stringify({ Key: PaymentProcessorId, Value: JSON.stringify(Settings) });
}
