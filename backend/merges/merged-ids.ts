import type { CompanyContext } from '../frame/context';
import { GUIDS } from '../storage/fields';
import { Collection } from '../storage/records';

/** What became of each record that was merged away. */
export const merges = new Collection<{ MergedId: string; IntoId: string }>({
  controller: 'Merges',
  key: 'MergedId',
  owner: 'company',
  parent: 'IntoId',
});

export function wasMergedInto(context: CompanyContext, goneId: string, keptId: string): boolean {
  return merges.find(context, goneId)?.IntoId === keptId;
}

/** A till that was started before a merge still names the records that are gone, with their own stock and order numbers. */
export function followMerges<Sent>(context: CompanyContext, sent: Sent): Sent {
  const sql = 'SELECT 1 FROM records WHERE company_id = ? AND kind = ?';
  if (!context.db.exists(sql, context.companyId, merges.controller)) return sent;
  return JSON.parse(JSON.stringify(sent).replace(GUIDS, (id) => keptFor(context, id))) as Sent;
}

/** Also what came by way of another record. */
export function idsMergedInto(context: CompanyContext, keptId: string): string[] {
  return merges.childrenOf(context, keptId).flatMap(({ MergedId }) => [MergedId, ...idsMergedInto(context, MergedId)]);
}

/** What was merged into another record may have gone on with it into a third. */
function keptFor(context: CompanyContext, id: string): string {
  const merge = merges.find(context, id);
  return merge ? keptFor(context, merge.IntoId) : id;
}
