import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** A plain line, or the head of a group with what is shown under it: the group's lines, the head included. */
interface LineBlock {
  line: TransactionDetail;
  members?: TransactionDetail[];
}

const takesMembers = ({ Item }: TransactionDetail) => Item.AllowAddSubitems || Item.AllowAddOns;
const isHead = (line: TransactionDetail) => takesMembers(line) && !line.IsGrouped;

/** Every line is charged, so every line is shown, and only once: what no group shows stands as a plain line. */
export function lineBlocks(lines: readonly TransactionDetail[]): LineBlock[] {
  const groups = new Map<number, Required<LineBlock>>();
  for (const line of lines) {
    if (line.GroupId && isHead(line) && !groups.has(line.GroupId)) groups.set(line.GroupId, { line, members: [] });
  }
  return lines.flatMap((line): LineBlock | LineBlock[] => {
    const group = takesMembers(line) || line.Item.IsAddOn ? groups.get(line.GroupId) : undefined;
    if (!group) return isHead(line) ? { line, members: [line] } : { line };
    group.members.push(line);
    return group.line === line ? group : [];
  });
}
