/*
 * Fills the stored order page for different transaction types and amounts due, and checks which of
 * its phrases survive into the PDF that `pdfOfPage` builds.
 */
import { fillTags } from '@model/tags/fill-tags';
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';
import { pdfOfPage } from './pdf';

const { open } = useBackend();

it('says of an order what its page does', async () => {
  const { company } = await open();
  const { Template } = await company.record<{ Template: string }>('PageTemplates', 'Order page');
  const saidOf = (TransactionType: string, TotalDue: string) => {
    const page = fillTags(Template, { TransactionType, TotalDue, TotalIncTax: '$24.00', BookingDate: '' });
    // The page's text sits uncompressed in the PDF, so the bytes read as latin1 can be searched
    // for it directly.
    return pdfOfPage(page)
      .toString('latin1')
      .match(/Quote|Order|to pay|is paid|Thank you|comes to|Booked|Pay online|{DisplayName}/g);
  };

  expect(saidOf('Invoice', '$24.00')).toEqual(['Order', 'to pay', 'to pay']);
  expect(saidOf('Invoice', '$0.00')).toEqual(['Order', 'is paid', 'Thank you', 'to pay']);
  expect(saidOf('Quote', '$24.00')).toEqual(['Quote', 'comes to']);
});
