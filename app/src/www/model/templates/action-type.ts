/**
 * Numbers what an action can do, and singles out the kinds that send messages.
 */
export enum ActionType {
  OPENDRAWER = 0,
  PRINT = 1,
  EMAIL = 2,
  TEXTMESSAGE = 3,
  MARKALLDONE = 4,
  MARKALLCOLLECTED = 5,
  SENDHTTPREQUEST = 6,
}

export function isMessage(type: ActionType): boolean {
  return type === ActionType.EMAIL || type === ActionType.TEXTMESSAGE;
}
