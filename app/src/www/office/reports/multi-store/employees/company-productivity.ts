/*
 * Describes the employees' productivity per company and writes it as rows for a file. A summary
 * with one line per company comes first, then a block for each company with one line per employee.
 * The viewer's rights are passed on to the figure columns in both places, so the wage setting
 * holds for the whole file.
 */
import type { Row } from '@core/storage/row';
import type { Company } from '@model/company/company';
import type { User } from '@model/company/user';
import type { Productivity, ProductivityReply } from '../../employees/productivity/productivity';
import { figureFileColumns } from '../../employees/productivity/productivity-export';
import type { Days } from '../../frame/report-range';
import { exportTable } from '../../table/export-table';
import { type ExportRows, SEPARATOR } from '../multi-store-export';

export interface CompanyProductivityReply extends ProductivityReply {
  Company: Pick<Company, 'CompanyId' | 'Name'>;
  StoreNames: string;
  Users?: Row<User>[];
}

/** Its totals bear the company's name, and are its row in the summary. */
export interface CompanyProductivity extends Productivity {
  kind: 'staff';
  company: CompanyProductivityReply['Company'];
  storeNames: string;
  storeIds: string[];
  days: Days;
}

export function productivityExport(
  companies: readonly CompanyProductivity[],
  rights: { canViewWages: boolean },
): ExportRows {
  if (!companies.length) return [];
  // Two blank columns follow the company so that the figures start in the fourth column, as they
  // do below after employee, job title and reference. The two commission columns are left out of
  // the summary.
  const summary = exportTable(
    companies.map(({ totals }) => totals),
    [
      ['Company', (row) => row.DisplayName],
      ['-', () => ''],
      ['-', () => ''],
      ...figureFileColumns(rights, { without: ['TrCommission', 'PrCommission'] }),
    ],
  );
  // The rows are employees here, whereas the summary above reads only the totals of each company.
  const block = ({ company, storeNames, rows }: CompanyProductivity) => [
    [`Summary for ${company.Name}`],
    [`Including store(s):${storeNames}`],
    SEPARATOR,
    ...exportTable(rows, [
      ['Employee', (row) => row.DisplayName],
      ['Job title', (row) => row.JobTitle],
      ['Employee reference', (row) => row.EmployeeReference],
      ...figureFileColumns(rights),
    ]),
    SEPARATOR,
  ];
  return [['Summary'], SEPARATOR, ...summary, SEPARATOR, ...companies.flatMap(block)];
}
