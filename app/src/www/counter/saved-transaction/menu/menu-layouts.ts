/*
 * Decides which entries a transaction menu shows, with their wording, icons and order.
 * `menuGroups` works out the rules for a situation once, hands both to the layout of the mode,
 * then drops the refused entries and the groups left empty. The layouts write an entry as a
 * condition followed by `entry(...)`, so a refused one leaves a falsy value in its place. Nothing
 * here carries out a choice or keeps state between calls.
 */
import { type MenuRules, type MenuSituation, rulesOf } from './menu-rules';

export type MenuMode = 'menu' | 'quick' | 'button';
/**
 * These actions open a further menu instead of running a command. `TransactionMenu` does not
 * compile until each of them has its menu.
 */
export type SubMenu = 'print' | 'email' | 'text' | 'api' | 'extraFields' | 'outsource';
/**
 * Taken from the keys of `ICONS`, so a new action starts there and can't lack an icon.
 */
export type MenuAction = keyof typeof ICONS;

export interface MenuEntry {
  action: MenuAction;
  label: string;
  icon: string;
  /** It only tells something, or needs the connection. */
  disabled?: boolean;
  /** Of a quick icon: `accent` for templates, `warning` for what waits for the user. */
  tone?: 'accent' | 'warning';
}

/** Groups of entries, with false in the place of each that is not available. */
type Layout = (situation: MenuSituation, can: MenuRules) => (MenuEntry | false | undefined)[][];

const ICONS = {
  print: 'print',
  email: 'email',
  text: 'textsms',
  api: 'api',
  markDone: 'done_all',
  markCollected: 'shopping_basket',
  edit: 'edit',
  extraFields: 'loupe',
  duplicate: 'content_copy',
  info: 'info',
  pay: 'payment',
  continue: 'arrow_forward',
  convert: 'arrow_forward',
  confirm: 'thumb_up_alt',
  refund: 'remove_shopping_cart',
  void: 'cancel',
  delete: 'delete',
  outsource: 'swap_horiz',
  returnOutsourced: 'swap_horiz',
};

/**
 * Spread over an entry to switch it off: for entries that only inform, and for buttons of the grid
 * while offline.
 */
const NOTICE = { disabled: true };
const ACCENT = { tone: 'accent' } as const;
const WAITING = { tone: 'warning' } as const;

function entry(action: MenuAction, label: string, extras?: Partial<MenuEntry>): MenuEntry {
  // `extras` comes last and so wins over the usual icon of the action, which is how the grid gives
  // Convert a different one.
  return { action, label, icon: ICONS[action], ...extras };
}

/**
 * Pay and Continue share one place and one rule; which of them appears depends only on whether the
 * sale is parked.
 */
function payEntry({ sale }: MenuSituation, extras?: Partial<MenuEntry>): MenuEntry {
  return sale.IsParked ? entry('continue', 'Continue', extras) : entry('pay', 'Pay', extras);
}

/**
 * The text depends on who is looking. With a sale of main outsourced to north, main reads "Return
 * to main" and north reads "Return back from north".
 */
function returnEntry({ sale, storeName }: MenuSituation, can: MenuRules): MenuEntry {
  const label = can.belongsToDifferentStore
    ? `Return back from ${storeName(sale.OutsourcedStoreId)}`
    : `Return to ${storeName(sale.StoreId)}`;
  return entry('returnOutsourced', label);
}

const dropDown: Layout = (situation, can) => {
  const { sale, role, storeName } = situation;
  const { Confirmed } = sale;
  // Guards the second and third groups, so an unconfirmed or parked sale gets no marking, editing
  // or duplicating here.
  const isPlaced = Confirmed && !sale.IsParked;
  const owner = `Transaction belongs to ${storeName(sale.StoreId)}`;
  return [
    [
      Confirmed && entry('print', 'Print using...'),
      Confirmed && role.enableManualEmails && entry('email', 'Email using...'),
      Confirmed && role.enableManualTextMessages && entry('text', 'Text message using...'),
      Confirmed && role.enableManualHttpRequests && entry('api', 'Call API using...'),
    ],
    [
      isPlaced && can.markDone && entry('markDone', 'Mark all done!'),
      isPlaced && can.allDone && entry('markDone', 'All done!', NOTICE),
      isPlaced && can.markCollected && entry('markCollected', 'Mark all collected!'),
      isPlaced && can.allCollected && entry('markCollected', 'All collected!', NOTICE),
    ],
    [
      isPlaced && can.edit && entry('edit', 'Edit'),
      isPlaced && can.extraFields && entry('extraFields', 'Set extra fields'),
      isPlaced && can.duplicate && entry('duplicate', 'Duplicate'),
      isPlaced && can.belongsToDifferentStore && entry('info', owner, NOTICE),
    ],
    [
      can.pay && payEntry(situation),
      Confirmed && can.convert && entry('convert', 'Convert to invoice'),
      can.confirm && entry('confirm', 'Confirm'),
    ],
    [
      Confirmed && can.refund && entry('refund', 'Refund / Return'),
      can.void && entry('void', 'Void'),
      can.delete && entry('delete', 'Permanently delete'),
    ],
    [can.outsource && entry('outsource', 'Outsource to ...'), can.returnOutsourced && returnEntry(situation, can)],
  ];
};

/** Each icon also needs its switch on the register. The marking icons stay, whatever the role and the progress. */
const quickIcons: Layout = (situation, can) => {
  const { sale, role, register, storeName } = situation;
  const on = register?.QuickActionSettings;
  // Without a register there are no switches to ask, so no icon shows at all.
  if (!on) return [];
  const { Confirmed } = sale;
  const isPlaced = Confirmed && !sale.IsParked;
  // The finished form stays clickable, as it lacks `NOTICE`, and `PerformActions` answers the
  // click with a toast. The role isn't asked here either: `TransactionMenu` refuses the click
  // instead.
  const done = sale.IsDone ? entry('markDone', 'All done') : entry('markDone', 'Mark all done!', WAITING);
  const collected = sale.FullyCollected
    ? entry('markCollected', 'All collected')
    : entry('markCollected', 'Mark all collected!', WAITING);
  const owner = `Transaction belongs to "${storeName(sale.StoreId)}" store`;
  return [
    [
      Confirmed && on.Print && entry('print', 'Print using template', ACCENT),
      Confirmed && on.Email && role.enableManualEmails && entry('email', 'Email using template', ACCENT),
      Confirmed &&
        on.TextMessage &&
        role.enableManualTextMessages &&
        entry('text', 'Text message using template', ACCENT),
      Confirmed && on.HttpRequest && role.enableManualHttpRequests && entry('api', 'Call API using template', ACCENT),
    ],
    [
      isPlaced && on.MarkDone && can.tracksProgress && done,
      isPlaced && on.MarkCollected && can.tracksCollection && collected,
    ],
    [
      isPlaced && on.Edit && can.edit && entry('edit', 'Edit'),
      isPlaced && on.SetExtraFields && can.extraFields && entry('extraFields', 'Set extra fields'),
      isPlaced && on.Duplicate && can.duplicate && entry('duplicate', 'Duplicate'),
      isPlaced && can.belongsToDifferentStore && entry('info', owner, WAITING),
    ],
    [
      can.pay && payEntry(situation, WAITING),
      Confirmed && on.ConvertToInvoice && can.convert && entry('convert', 'Convert to invoice', WAITING),
      on.Confirm && can.confirm && entry('confirm', 'Confirm', WAITING),
      Confirmed && on.ReturnRefund && can.refund && entry('refund', 'Refund / Return'),
      on.Void && can.void && entry('void', 'Void transaction'),
      on.Delete && can.delete && entry('delete', 'Permanently delete'),
      on.Outsource && can.outsource && entry('outsource', 'Outsource to ...'),
      on.Outsource && can.returnOutsourced && returnEntry(situation, can),
    ],
  ];
};

/** For a sale just made, and not asking about confirmation. Offline its buttons are off, but keep their places. */
const buttonGrid: Layout = (situation, can) => {
  const { sale, role, isOnline } = situation;
  const isPlaced = !sale.IsParked;
  // Holds what is switched off without a connection. Print and the return button stay outside this
  // list, and so remain on.
  const needLine = [
    role.enableManualEmails && entry('email', 'Email'),
    role.enableManualTextMessages && entry('text', 'Send text'),
    role.enableManualHttpRequests && entry('api', 'Call API'),
    isPlaced && can.markDone && entry('markDone', 'Mark done!'),
    isPlaced && can.allDone && entry('markDone', 'All done!', NOTICE),
    isPlaced && can.markCollected && entry('markCollected', 'Mark collected'),
    isPlaced && can.allCollected && entry('markCollected', 'All collected', NOTICE),
    isPlaced && can.edit && entry('edit', 'Edit'),
    isPlaced && !can.belongsToDifferentStore && can.extraFields && entry('extraFields', 'Extra fields'),
    isPlaced && can.duplicate && entry('duplicate', 'Duplicate'),
    isPlaced && can.void && entry('void', 'Void'),
    can.gridPay && payEntry(situation),
    can.convert && entry('convert', 'Convert to invoice', { icon: 'add_shopping_cart' }),
    can.refund && entry('refund', 'Refund/Return'),
    can.delete && entry('delete', 'Delete'),
    can.outsource && entry('outsource', 'Outsource'),
  ];
  // A refused button stays falsy through the map and is removed later by `menuGroups`. Offline, an
  // offered one is replaced by a disabled copy.
  return [
    [
      entry('print', 'Print'),
      ...needLine.map((button) => button && (isOnline ? button : { ...button, ...NOTICE })),
      can.returnOutsourced && returnEntry(situation, can),
    ],
  ];
};

/**
 * Typed over every mode, so a new mode without a layout does not compile.
 */
const LAYOUTS: Record<MenuMode, Layout> = { menu: dropDown, quick: quickIcons, button: buttonGrid };

/** The available entries, in the groups that dividers separate. No group is empty. */
export function menuGroups(mode: MenuMode, situation: MenuSituation): MenuEntry[][] {
  // The order matters: a group whose entries are all refused is empty only after the first filter,
  // and the second then drops it. The other way round, empty groups would be left for the dividers
  // to separate.
  return LAYOUTS[mode](situation, rulesOf(situation))
    .map((group) => group.filter((candidate) => !!candidate))
    .filter((group) => group.length);
}
