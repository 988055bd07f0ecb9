import type { StoredDay } from '../utilities/stored-days';
import type { TemplateType } from './template-type';

export type MenuId =
  | 'Main'
  | 'Settings'
  | 'AccountSettings'
  | 'CustomerAccess'
  | 'Tools'
  | 'Reports'
  | 'EmployeeReports'
  | 'CustomerReports';

/** An entry of `MENUS`: a permission and, with a `MENUID`, a menu entry. See docs/menus.md. */
export interface MenuDefinition {
  /** 1 to 299 are pages, 300 to 399 features, 400 and above notifications. */
  KEY: number;
  LABEL: string;
  ROUTE?: string;
  MENUID?: MenuId;
  ICON?: string;
  MENUTITLE?: string;
  MENUSUBTITLE?: string;
  HASDATEPICKER?: boolean;
  /** How far back a new role may look on a page with a date picker. */
  days?: number;
  date?: StoredDay;
}

export interface TemplateTypeDefinition {
  KEY: TemplateType;
  LABEL: string;
  /** The tags that the editors offer, without braces. */
  TAGS: string[];
}
