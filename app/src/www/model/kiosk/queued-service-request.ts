/*
 * Models a check-in in the queue and, on each fill, makes its date and contact usable objects
 * again.
 */
import { dayjs } from '@core/utilities/dates';
import type { Contact } from '../contact/contact';
import { Entity, filled } from '../entity';
import { parseRecord } from '../json-twins';

/** A customer's check-in at the kiosk; `Id` is the queue number. */
export class QueuedServiceRequest extends Entity {
  override Controller = 'QueuedServiceRequests';
  declare QueuedServiceRequestId: string;
  RequestDateTime = dayjs();
  ContactJson?: string;
  Contact?: Contact;

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // Stored JSON holds the date as text.
    this.RequestDateTime = dayjs(this.RequestDateTime);
    // Built from the text alone, so a `Contact` in the source is replaced.
    this.Contact = filled(this.services.modelFactory.createContact(), parseRecord(this.ContactJson));
  }
}
