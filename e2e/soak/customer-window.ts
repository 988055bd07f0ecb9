import { CustomerApp } from '../pages/customer-app';
import { PayLink } from '../pages/pay-link';
import type { Daybook } from './daybook';
import { DeviceWindow } from './device-window';
import type { Sighting } from './screen';

/** The window of a customer's own phone or computer. */
export class CustomerWindow extends DeviceWindow {
  /** What the customer is after: an order's id, or the mark that they wrote on the booking. */
  subject = '';
  /** Off while there is only the browser's own error page. */
  isLoaded = false;
  /** The page has said that it is paid or booked. */
  isServed = false;

  constructor(
    name: string,
    book: Daybook,
    public hasAccount: boolean,
  ) {
    super(name, book, 'about:blank');
  }

  get app(): CustomerApp {
    return new CustomerApp(this.page);
  }

  get link(): PayLink {
    return new PayLink(this.page);
  }

  async open(address: string, subject = ''): Promise<void> {
    Object.assign(this, { address, subject, isServed: false });
    await this.load();
  }

  override async load(): Promise<void> {
    this.isLoaded = await super.load().then(
      () => true,
      () => false,
    );
  }

  override noteSighting(sighting: Sighting): void {
    super.noteSighting(sighting);
    const { kind, text } = sighting;
    this.hasAccount ||= text.includes('You have successfully signed up');
    if (kind === 'receipt' && text.includes('is paid')) this.book.paidByLink.add(this.subject);
    else if (text.includes('Booking successful')) this.book.booked.add(this.subject);
    else return;
    this.isServed = true;
  }
}
