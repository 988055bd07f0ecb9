/** What a company's extra field belongs to. */
export enum ExtraFieldTarget {
  Customer = 0,
  Transaction = 1,
}

export interface TargetedField {
  Name?: string;
  Target?: ExtraFieldTarget;
}
