import { newGuid } from '@core/utilities/guid';

export interface KioskButtonAction {
  type: 'mark collected' | 'print' | 'email' | 'text message' | 'api' | 'goto';
  /** The template's id; for "goto", "menu" or a `pageId`. */
  payload: string;
}

/** A kiosk button, whose actions run in order. */
export class ActionButton {
  actions: KioskButtonAction[] = [];

  constructor(public name: string) {}
}

export class KioskPage {
  pageId = newGuid();
  name?: string;
  title?: string;
  subtitle?: string;
  content?: string;
  footer?: string;
  buttons: ActionButton[] = [];
}
