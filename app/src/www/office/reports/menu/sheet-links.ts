/*
 * Builds the links for the employee and the customer report sheets. Both lists go through one
 * helper that puts the reports folder in front, and the application root is left for the opener to
 * add after its access check.
 */
import type { SheetLink } from './employee-reports-menu';

// The links are routes below the application root.

export function employeeLinks({ withProcesses }: { withProcesses: boolean }): SheetLink[] {
  // Built in any case but listed between transactions and timesheets only when asked for.
  const processes = link('Processes', 'Daily/Weekly/Monthly production', 'employees/empprocesses');
  return [
    link(
      'Productivity & Performance',
      '360 view of all your employees productivity & performance',
      'employees/productivity',
    ),
    link('Transactions', 'Daily/Weekly/Monthly transactions', 'employees/emptransactions'),
    ...(withProcesses ? [processes] : []),
    link('Timesheets', 'Clock in/out report', 'employees/emptimesheets'),
    link('Comparison', 'Compare productivity and transactions for all employees', 'employees/empcomparison'),
  ];
}

export const CUSTOMER_LINKS = [
  link('New customers', 'Daily/Weekly/Monthly report', 'customers/newcustomers'),
  link('New vs returning customers', 'Daily/Weekly/Monthly report', 'customers/newvsreturningcustomers'),
  link('Customers accounts', 'Report of customers / accounts receivable', 'customers/ar'),
  link('Customers list', 'List of all customers', 'customers/list'),
];

/**
 * Turns 'customers/ar' into 'reports/customers/ar'. It has to remain a hoisted function
 * declaration, because CUSTOMER_LINKS calls it above while the module loads.
 */
function link(label: string, description: string, report: string): SheetLink {
  return { label, description, link: `reports/${report}` };
}
