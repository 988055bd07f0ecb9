import { inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { CounterExit } from '../pin/counter-exit';

/** However a customer leaves the kiosk, by Back or by a lost connection, the next page's guard finds no store user. */
export function endTurnInKioskMode(): true {
  if (!inject(StateProvider).showHeader) inject(CounterExit).endTurn();
  return true;
}
