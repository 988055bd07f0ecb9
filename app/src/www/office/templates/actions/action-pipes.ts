/*
 * Turns action types and triggers into labels, by looking up the name of the enum member among the
 * configured texts. Both classes are pipes and root services at once, so that code can inject them
 * and call `transform` itself, as the list of actions does for its rows.
 */
import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ActionType } from '@model/templates/action';
import { TriggerAction } from '@model/templates/trigger-action';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'actiontype' })
export class ActionTypePipe implements PipeTransform {
  readonly #configuration = inject(ConfigurationProvider);

  transform(type: ActionType, _form: 'text' = 'text', strip = false): string {
    const label = this.#configuration.text(`SETTINGS.ACTIONS.TYPES.${ActionType[type]}`);
    return strip ? label.replaceAll(' (SMS)', '') : label;
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'triggeraction' })
export class TriggerActionPipe implements PipeTransform {
  readonly #configuration = inject(ConfigurationProvider);

  transform(trigger: TriggerAction, short = false): string {
    const text = this.#configuration.text(`SETTINGS.ACTIONS.TRIGGERACTIONS.${TriggerAction[trigger]}`);
    // Only the editor's option fills the tip.
    const label = text.replace(' {{tip}}', '');
    // `replaceAll` minds the case, hence two calls: "New transaction" becomes "New trn".
    return short ? label.replaceAll('Transaction', 'Trn').replaceAll('transaction', 'trn') : label;
  }
}
