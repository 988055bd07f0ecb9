import { z } from 'zod';
import { pageParams } from '../lists/transaction-page';

export const contactPageParams = { contactId: z.string(), pageSize: pageParams.pageSize, skip: pageParams.skip };

/** One page, counted from the end, of rows that are held oldest first. */
export function newestPage<Row>(rows: Row[], { skip, pageSize }: { skip: number; pageSize: number }): Row[] {
  return rows.toReversed().slice(skip, skip + pageSize);
}
