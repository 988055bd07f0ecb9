import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import type { ExtraField } from '@model/company/extra-field';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { sameId } from '../records/same-id';

type Id = string | number | null | undefined;

const NO_CATEGORY = 'No category';
const NO_TEMPLATE = 'No template selected';
const MEASURES = ['Quantity', 'Weight', 'Size', 'Time'];

function nameOf<T extends { Name?: string | null }>(
  records: readonly T[] | undefined,
  key: keyof T,
  id: Id,
): string | undefined {
  return records?.find((record) => sameId(record[key], id))?.Name ?? undefined;
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'taxidtoname' })
export class TaxIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.Taxes, 'TaxId', id) ?? '';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'storeidtoname' })
export class StoreIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Company?.Stores, 'StoreId', id) ?? '';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'categoryidtoname' })
export class CategoryIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    if (!id || id === NO_CATEGORY) return NO_CATEGORY;
    return nameOf(this.#state.Store?.Categories, 'CategoryId', id) ?? '';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'surchargeDiscountIdToName' })
export class SurchargeDiscountIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    if (!id) return '';
    return (
      nameOf(this.#state.Store?.SurchargeDiscountLabels, 'SurchargeDiscountLabelId', id) ??
      'No surcharge/discount label'
    );
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'attributeidtoname' })
export class AttributeIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.Attributes, 'AttributeId', id) ?? 'Deleted attribute';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'actionidtoname' })
export class ActionIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.Actions, 'ActionId', id) ?? '';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'printtemplateidtoname' })
export class PrintTemplateIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.PrintTemplates, 'PrintTemplateId', id) ?? NO_TEMPLATE;
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'emailtemplateidtoname' })
export class EmailTemplateIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.EmailTemplates, 'EmailTemplateId', id) ?? NO_TEMPLATE;
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'textmessagetemplateidtoname' })
export class TextMessageTemplateIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.TextMessageTemplates, 'TextMessageTemplateId', id) ?? NO_TEMPLATE;
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'httpRequesttemplateidtoname' })
export class HttpRequestTemplateIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: Id): string {
    return nameOf(this.#state.Store?.HttpRequestTemplates, 'HttpRequestTemplateId', id) ?? NO_TEMPLATE;
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'extraFieldIdsToExtraFields' })
export class ExtraFieldIdsToExtraFieldsPipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(ids: readonly string[] | null | undefined, allTargets = false): ExtraField[] {
    return (this.#state.Company?.ExtraFields ?? []).filter(
      (field) =>
        ids?.some((id) => sameId(id, field.ExtraFieldId)) &&
        (allTargets || field.Target === ExtraFieldTarget.Transaction),
    );
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'status' })
export class StatusPipe implements PipeTransform {
  readonly #configuration = inject(ConfigurationProvider);

  transform(code: TransactionStatusCode): string {
    return this.#configuration.text(`STATUS.${TransactionStatusCode[code]}`);
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'themetocolor' })
export class ThemeToColorPipe implements PipeTransform {
  transform(name: string): string | undefined {
    return Utilities.getThemeColor(name);
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'soldby' })
export class SoldByPipe implements PipeTransform {
  transform(soldBy: number | null | undefined): string | undefined {
    return MEASURES[soldBy ?? -1];
  }
}
