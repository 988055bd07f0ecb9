import { sumOf } from '@model/transaction/line-amounts';

/** One share of the work on one unit. The prices and the minutes are those of the whole unit. */
export interface EmployeeProcessRecord {
  /** The order number. */
  TransactionId: string;
  StoreId: string;
  CustomerId?: string | null;
  Customer?: { DisplayName?: string } | null;
  ItemText: string;
  ItemPrice: number;
  OriginalPrice: number;
  Duration: number;
  PercentageProcessed: number;
  ProcessLabel?: { ProcessLabelId: string; Name: string } | null;
  DateTimeProcessed: string;
}

export function shareOf(process: EmployeeProcessRecord, figure: 'ItemPrice' | 'OriginalPrice' | 'Duration'): number {
  return (process.PercentageProcessed * process[figure]) / 100;
}

export function valueOf(processes: readonly EmployeeProcessRecord[]): number {
  return sumOf(processes, (process) => shareOf(process, 'ItemPrice'));
}

/** First the work without a label, even if there is none; then the labels as they are met. */
export function labelTotals(processes: readonly EmployeeProcessRecord[]): { name: string; value: number }[] {
  const byLabel = Map.groupBy(processes, ({ ProcessLabel }) => ProcessLabel?.ProcessLabelId);
  const unlabelled = byLabel.get(undefined) ?? [];
  byLabel.delete(undefined);
  return [unlabelled, ...byLabel.values()].map((work) => ({
    name: work.at(0)?.ProcessLabel?.Name ?? 'Process - no label',
    value: valueOf(work),
  }));
}
