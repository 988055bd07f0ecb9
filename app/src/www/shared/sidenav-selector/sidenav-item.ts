/** One row of a list-and-detail page. */
export interface SidenavItem<T> {
  /** The record that selection, delete and duplicate pass on. */
  object: T;
  title?: string;
  subTitle?: string;
  icon?: string;
  /** A PNG picture as base64 text. */
  image?: string;
  customIcon?: string;
  customIconTooltip?: string;
  /** Followed on a click; absolute, or relative to the page's route. */
  url?: string;
  lineThrough?: boolean;
}
