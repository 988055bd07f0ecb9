import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { NameValue } from '@core/utilities/name-value';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Transaction } from '@model/transaction/transaction';
import { SingleSelector } from '@shared/selection/single-selector';
import { firstValueFrom } from 'rxjs';

/** Two devices at one register may once have given a number twice while offline. Nobody but the cashier knows which is meant. */
@Injectable({ providedIn: 'root' })
export class OrderChoice {
  readonly #dialogs = inject(DialogProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** The one order among those found for a number, whose voids and returns share it. None when the question is cancelled. */
  async among(found: readonly Transaction[]): Promise<Transaction | undefined> {
    const orders = found.filter((sale) => !sale.takesBack);
    if (orders.length < 2) return orders.at(0) ?? found.at(0);

    const dialog = this.#dialogs.openNarrowVarHeight<SingleSelector, NameValue>(SingleSelector);
    dialog.componentInstance.title.set('Which order?');
    dialog.componentInstance.subtitle.set(`${orders.length} orders have the number ${orders[0].TransactionIds}.`);
    dialog.componentInstance.choices.set(orders.map((sale) => this.#asChoice(sale)));
    const choice = await firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
    return orders.find(({ TransactionId }) => TransactionId === choice?.Key);
  }

  #asChoice(sale: Transaction): NameValue {
    const items = sale.TransactionDetails.map(({ Quantity, Item }) => `${Quantity} × ${Item?.Name}`).join(', ');
    return new NameValue({
      Key: sale.TransactionId,
      Name: sale.CustomerDisplayName || 'No customer',
      Value: `${sale.TransactionDateTime.format('L LT')}, ${this.#utilities.formatCurrency(sale.TotalCalculatedIncludingTax, true)}`,
      StringValue: items,
    });
  }
}
