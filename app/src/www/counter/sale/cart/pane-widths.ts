import { ViewSize } from '@core/state/view-size';

const CART_SHARES = [
  { from: ViewSize.XL, plain: 30, withHelp: 40 },
  { from: ViewSize.LG, plain: 35, withHelp: 50 },
  { from: ViewSize.SM, plain: 40, withHelp: 55 },
];

/** The cart pane's share of the width in percent, where it stands beside the grid. */
export function cartShare(size: ViewSize, isHelpOpen: boolean): number {
  const shares = CART_SHARES.find(({ from }) => size >= from);
  return (isHelpOpen ? shares?.withHelp : shares?.plain) ?? 50;
}
