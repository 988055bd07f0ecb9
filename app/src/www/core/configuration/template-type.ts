/** What a template is filled from: the `KEY` of its entry in SETTINGS.TEMPLATES.TYPES. Every kind of template shares them. */
export enum TemplateType {
  Transaction = 0,
  /** Printed for each unit, and not drawn from the template's lines. */
  ItemLabels = 1,
  Customer = 2,
  /** A register closure. */
  Register = 3,
  StoreCredit = 4,
  TransactionsList = 5,
  CustomerTransactionsList = 6,
  BulkInvoice = 7,
  /** One employee's week in the roster. */
  EmployeeSchedule = 8,
}
