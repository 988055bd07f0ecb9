/*
 * Builds the print lines for one transaction from a print template. The template's settings become
 * a style, the style drives the shared text renderer, and each text that is not empty is wrapped
 * in a print line from the factory.
 */
import { dayjs } from '@core/utilities/dates';
import type { ModelServices } from '../../model-services';
import type { PrintLine } from '../../templates/print-line';
import type { PrintTemplate } from '../../templates/print-template';
import type { TransactionFacts } from '../transaction-facts';
import { lineText } from './lines-text';
import { shownDueDate } from './listing';
import { SessionStyle } from './session-style';

const DATE_PATTERN = 'ddd DD MMM hh:mm a';
const RULE = '-'.repeat(42);

/** The transaction's block in a printed list; nothing when no line is of the template's categories. */
export function printLines(
  sale: TransactionFacts,
  services: ModelServices,
  template: PrintTemplate,
  showCustomer: boolean,
) {
  const style = new SessionStyle(services, {
    price: !!template.Price,
    categories: template.PrintCategories,
    attributes: template.PrintAttributes,
    lineWidth: template.LineWidth,
    booking: template.Booking,
    autoAddCurrency: template.AutoAddCurrency,
  });
  // One matching line is enough to print the block. A template without categories skips this
  // check.
  if (style.categories.length && !sale.TransactionDetails.some((line) => style.lists(line.CategoryId))) return [];

  const due = shownDueDate(sale);
  // Parts that do not apply are falsy or empty here and are dropped below, so they leave no blank
  // print line. Roles are judged against all lines of the sale.
  const texts = [
    showCustomer && customerText(sale, template),
    `Date: ${dayjs(sale.TransactionDateTime).format(DATE_PATTERN)}`,
    due && `Due date: ${dayjs(due).format(DATE_PATTERN)}`,
    sale.TransactionDetails.map((line) => lineText(sale, line, style)).join(''),
    sale.Notes && `Notes: ${sale.Notes}`,
    RULE,
  ];
  const printLine = (fields: Partial<PrintLine>): PrintLine =>
    Object.assign(services.modelFactory.createPrintLine(), fields);
  // The order numbers come first with a font size of their own; the other lines keep what the
  // factory gives them.
  return [
    printLine({ Text: sale.TransactionIds, FontHeight: 1, FontWidth: 10 }),
    ...texts.flatMap((Text) => (Text ? [printLine({ Text })] : [])),
  ];
}

function customerText({ Customer }: TransactionFacts, template: PrintTemplate): string {
  // With both parts the text reads name | phone. With neither it is empty, and no line is printed.
  const parts = [template.Customer && Customer?.DisplayName, template.CustomerPhone && Customer?.getPhoneNumber()];
  return parts.filter(Boolean).join(' | ');
}
