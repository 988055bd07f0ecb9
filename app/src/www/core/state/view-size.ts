/** Screen size classes, ordered so that they can be compared: `size > ViewSize.MD`. */
export enum ViewSize {
  XS,
  GTXS,
  SM,
  GTSM,
  MD,
  GTMD,
  LG,
  GTLG,
  XL,
  GTXL,
}
