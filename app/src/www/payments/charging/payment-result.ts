/** The numbers are the back-end's. Only `Success` counts as paid. */
export enum PaymentResultStatus {
  Cancel = 0,
  Fail = 10,
  Failure = 11,
  InProgress = 15,
  NotFound = 18,
  Success = 20,
  /** The terminal waits for the cashier to choose an answer. */
  Button = 30,
  OffLineFail = 31,
}

/** How one payment or refund ended. */
export class PaymentResult {
  private constructor(
    readonly Status: PaymentResultStatus,
    readonly Receipt: string,
    /** The processor's reference of the payment. */
    readonly Ref: string,
    /** Why the till itself refused it, if it did. */
    readonly Reason?: string,
  ) {}

  static create(status: PaymentResultStatus, receipt?: string | null, reference?: string | null): PaymentResult {
    return new PaymentResult(status, receipt ?? '', reference ?? '');
  }

  static refused(reason: string): PaymentResult {
    return new PaymentResult(PaymentResultStatus.Fail, '', '', reason);
  }
}

/** What the back-end answers to a terminal request. */
export interface ProcessorPaymentReply {
  Status: PaymentResultStatus;
  /** A JSON list of receipt rows, or plain text. */
  Receipt?: string | null;
  ReceiptWidth?: number;
  ProcessorRef?: string | null;
  Buttons?: string[];
  Messages?: string[];
}

/** The processor has said for certain that no money moved. */
export function isUnpaid(status: PaymentResultStatus | undefined): boolean {
  const { Fail, Failure, Cancel, NotFound } = PaymentResultStatus;
  return status === Fail || status === Failure || status === Cancel || status === NotFound;
}

/** What there is to say of an attempt that did not succeed. Repeating one that is still open could move money twice. */
export function reasonOf(result: PaymentResult | null | undefined, amount: number): string | undefined {
  const { InProgress, Button } = PaymentResultStatus;
  if (result?.Status !== InProgress && result?.Status !== Button) return result?.Reason;
  const what = amount < 0 ? 'refund' : 'payment';
  return `The card ${what} did not return a result. Check the payment terminal before trying again.`;
}

/** The terminal waits for the cashier. */
export function isQuestion(
  reply: ProcessorPaymentReply | null,
): reply is ProcessorPaymentReply & { Status: PaymentResultStatus.Button } {
  return reply?.Status === PaymentResultStatus.Button;
}

/** A query's answer that settles the payment one way or the other. */
export function isFinal(reply: ProcessorPaymentReply | null): reply is ProcessorPaymentReply {
  return reply?.Status === PaymentResultStatus.Success || isUnpaid(reply?.Status);
}
