import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Register } from '@model/register/register';
import { firstValueFrom } from 'rxjs';
import { RecordWriter } from './record-writer';

/** For each kind: the register's list and its JSON text, whom the rule is about, and the toast's subject. */
const KINDS = {
  action: { list: 'RegisterActions', text: 'Actions', all: 'All actions', added: 'Action' },
  discount: {
    list: 'RegisterDiscounturchargeLabels',
    text: 'SurchargeDiscountLabels',
    all: 'All surcharges/discounts',
    added: 'discount',
  },
  'extra field': { list: 'RegisterExtraFields', text: 'ExtraFields', all: 'All extra fields', added: 'Extra field' },
  layout: { list: 'RegisterLayouts', text: 'Layouts', all: 'Every layout', added: 'Layout' },
  'payment method': {
    list: 'RegisterPaymentMethods',
    text: 'PaymentMethods',
    all: 'All payment methods',
    added: 'Payment method',
  },
  process: { list: 'RegisterProcessLabels', text: 'ProcessLabels', all: 'All processes', added: 'Process' },
  surcharge: {
    list: 'RegisterDiscounturchargeLabels',
    text: 'SurchargeDiscountLabels',
    all: 'All surcharges/discounts',
    added: 'surcharge',
  },
} as const;

type Kind = keyof typeof KINDS;

/** A register offers only the records that it lists, so a new record is offered to the current one. */
@Injectable({ providedIn: 'root' })
export class RegisterOffer {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** Asks "Add to register" and tells whether the register now lists the record. */
  async offer(kind: Kind, id: string): Promise<boolean> {
    const current = this.#state.currentRegister;
    if (!current || !(await this.#ask(kind))) return false;

    // A new register reads its lists from their texts.
    const changed = { ...current, [KINDS[kind].text]: Utilities.stringify(listWith(current, kind, id)) };
    const saved = await this.saveRegister(filled(this.#factory.createRegister(), changed));
    if (saved) this.#toasts.toast(`${KINDS[kind].added} added to the register`);
    return !!saved;
  }

  /** Saves a changed copy of a register; when it is this device's, the change takes effect at once. */
  async saveRegister(draft: Register): Promise<Register | undefined> {
    const current = this.#state.currentRegister;
    const DefaultCustomer = current?.DefaultCustomer;
    const list = this.#state.Store?.Registers ?? [];
    const create = () => this.#factory.createRegister();
    // Payment methods that another device has added since are not held here, and so are missing from the draft.
    const unedited = filled(
      create(),
      list.find(({ RegisterId }) => RegisterId === draft.RegisterId),
    );
    unedited.writeTexts();
    const saved = await this.#writer.save(draft, { list, create, unedited });
    if (saved && current && saved.record.RegisterId === current.RegisterId)
      Object.assign(current, saved.record, { DefaultCustomer });
    return saved?.record;
  }

  #ask(kind: Kind): Promise<boolean | undefined> {
    const text = `${KINDS[kind].all} must be added to the register to function. Would you like to add this ${kind} to the current register?`;
    return firstValueFrom(this.#dialogs.showYesNo('Add to register', text, 'Yes, add now', "No,I'l add later"));
  }
}

function listWith(register: Register, kind: Kind, id: string): unknown[] {
  if (kind !== 'payment method') return [...register[KINDS[kind].list], id];
  const methods = register.RegisterPaymentMethods.map(({ PaymentMethodId, CashFloat }) => ({
    PaymentMethodId,
    CashFloat,
  }));
  return [...methods, { PaymentMethodId: id, CashFloat: 0 }];
}
