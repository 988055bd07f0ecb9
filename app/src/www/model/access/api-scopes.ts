/** What an API key may be allowed to do. The local back-end uses this file too. */
export const API_SCOPES = [
  { key: 'contacts.write', label: 'Contacts - Write' },
  { key: 'contacts.read', label: 'Contacts - Read' },
  { key: 'transaction.write', label: 'Transaction - Write' },
  { key: 'transaction.read', label: 'Transaction - Read' },
  { key: 'reports.customers', label: 'Reports - Customers' },
  { key: 'reports.transactions', label: 'Reports - Transactions' },
  { key: 'reports.employees', label: 'Reports - Employees' },
] as const;
