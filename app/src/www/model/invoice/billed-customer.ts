import type { Contact } from '../contact/contact';
import { filled } from '../entity';
import type { ModelServices } from '../model-services';

interface Billed {
  ContactId?: string;
  Customer?: Contact | null;
}

/** Rebuilds the customer that a record carries at once, or else looks it up by `ContactId`. Never rejects. */
export async function loadCustomer(record: Billed, services: ModelServices): Promise<void> {
  const { indexedDbProvider, logProvider, modelFactory } = services;
  try {
    const row =
      record.Customer ?? (record.ContactId ? await indexedDbProvider.findContactById(record.ContactId) : null);
    if (row) record.Customer = filled(modelFactory.createContact(), row);
  } catch (error) {
    logProvider.handleError(error);
  }
}
