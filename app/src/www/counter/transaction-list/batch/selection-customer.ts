import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { Transaction } from '@model/transaction/transaction';

/** Whom the selection is billed to. The current contact may be a group whose page was left long ago. */
export function billedCustomer(sales: readonly Transaction[], current: Contact | undefined): Contact | null {
  const first = sales.at(0)?.Customer ?? null;
  const isTheirGroup = current?.ContactType === ContactType.Group && sales.every((sale) => belongsTo(sale, current));
  return first && isTheirGroup ? current : first;
}

/** The one customer of all the transactions, if they have the same. */
export function commonPayer(sales: readonly Transaction[], current: Contact | undefined): Contact | null {
  const [id, ...others] = sales.map((sale) => sale.CustomerId || sale.Customer?.ContactId);
  if (!id || others.some((other) => other !== id)) return null;
  return current?.ContactId === id ? current : sales[0].Customer;
}

/** Whether somebody else would have to pay for it. What was sold to nobody by name can go on any bill. */
export function isOfAnother(sale: Transaction, payer: Contact | null | undefined): boolean {
  return !!sale.Customer && !(payer && belongsTo(sale, payer));
}

function belongsTo({ CustomerGroupContactId, Customer }: Transaction, { ContactId }: Contact): boolean {
  return [CustomerGroupContactId, Customer?.ContactGroupId, Customer?.ContactId].includes(ContactId);
}
