export type ThemeType = 'Light' | 'Dark';

export type EditAction = 'Continue' | 'Convert' | 'Edit' | 'Pay';

export interface MenuLink {
  Icon: string;
  /** The entry is highlighted as the current area. */
  IsOpened: boolean;
  Title: string;
  /** Also the window title of the entry's pages. */
  Label: string;
  SubTitle: string;
  Url: string;
  SubLinks?: MenuLink[];
}

/** A store offered for choice after log-in. */
export interface StoreSummary {
  StoreId: string;
  CompanyId: string;
  Name: string;
}

/** A card-payment result that arrived as a realtime message. */
export interface PaymentAuthorizationMessage {
  paymentRef?: string;
  requestRef?: string;
  success: boolean;
  pspReference?: string;
  reason?: string;
  dateTime?: string;
}

export interface CustomerDiscountUsage {
  contactId: string;
  /** How often the customer has used each label, by `SurchargeDiscountLabelId`. */
  counts: Record<string, number>;
  customerSince?: string | null;
  firstTransactionDate?: string | null;
}

export interface Camera {
  id: string;
  label: string;
}
