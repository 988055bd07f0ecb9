/*
 * Prepares and reads backend data for the transaction list tests. Orders are created in a known
 * sequence and read back in that sequence, so a test can address them by position or by number.
 * The other helpers change the front counter's settings, replacing the list they write to instead
 * of adding to it.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest, OrderState } from '@backend/testing/controls-types';

export interface StoredOrder {
  TransactionId: string;
  Id: number;
  Calc_TotalDue: number;
  Payments: { Amount: number; RegisterId: string | null }[];
  TransactionStatuses: { Status: number }[];
  TransactionDetails: { Processes: { Id: number }[]; Collections: { Id: number }[] }[];
}

/** Orders of two shirts for $13, numbered from 1 in this order. */
export async function addOrders(backend: TestCompany, states: OrderState[], fields: Partial<OrderRequest> = {}) {
  const orders: StoredOrder[] = [];
  // One at a time, because the numbers follow the order of creation; parallel calls could swap
  // them.
  for (const state of states) {
    // The given fields come last, so they override the customer, the lines and even the state.
    const order = { customer: 'Alice Morgan', lines: [{ item: 'Shirt', quantity: 2 }], state, ...fields };
    orders.push(await backend.addOrder<StoredOrder>(order));
  }
  return orders;
}

export async function storedOrders(backend: TestCompany): Promise<StoredOrder[]> {
  // Sorted by number, so index 0 is order 1.
  return (await backend.sales<StoredOrder>()).sort((a, b) => a.Id - b.Id);
}

/** Makes it the one action of the front counter to send a new template, which says `Template`. */
export async function sendOn(
  backend: TestCompany,
  TriggerAction: number,
  kind: 'email' | 'text',
  template: { Type: number; Template: string },
) {
  // This Type belongs to the action and must fit the kind of template; the Type inside the
  // template is a separate value.
  const [controller, key, Type] =
    kind === 'email'
      ? (['EmailTemplates', 'EmailTemplateId', 2] as const)
      : (['TextMessageTemplates', 'TextMessageTemplateId', 3] as const);
  const stored = await backend.add(controller, { Name: 'Notice', Subject: 'Notice', ...template });
  const action = await backend.add('Actions', {
    Name: 'Send the notice',
    TriggerAction,
    Type,
    RecipientId: stored[key],
    ExtraData: '{}',
  });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([action['ActionId']]) });
}

/** Lets the front counter set the transaction field "Rail". */
export async function offerRail(backend: TestCompany): Promise<void> {
  const { ExtraFieldId } = await backend.record('ExtraFields', 'Rail');
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
}
