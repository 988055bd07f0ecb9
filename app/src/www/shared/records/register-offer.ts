import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Register } from '@model/register/register';
import { RecordWriter } from './record-writer';

/** For each kind: the register's list, whom the rule is about, and the toast's subject. */
const KINDS = {
  action: { list: 'RegisterActions', all: 'All actions', added: 'Action' },
  discount: { list: 'RegisterDiscounturchargeLabels', all: 'All surcharges/discounts', added: 'discount' },
  'extra field': { list: 'RegisterExtraFields', all: 'All extra fields', added: 'Extra field' },
  layout: { list: 'RegisterLayouts', all: 'Every layout', added: 'Layout' },
  'payment method': { list: 'RegisterPaymentMethods', all: 'All payment methods', added: 'Payment method' },
  process: { list: 'RegisterProcessLabels', all: 'All processes', added: 'Process' },
  surcharge: { list: 'RegisterDiscounturchargeLabels', all: 'All surcharges/discounts', added: 'surcharge' },
} as const;

export type OfferedKind = keyof typeof KINDS;

/** A register offers only the records that it lists, so a new record is offered to the current one. */
@Injectable({ providedIn: 'root' })
export class RegisterOffer {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** Asks "Add to register" and tells whether the register now lists the record. */
  async offer(kind: OfferedKind, id: string): Promise<boolean> {
    const current = this.#state.currentRegister;
    if (!current || !(await this.#ask(kind))) return false;

    const { list, added } = KINDS[kind];
    const entry = kind === 'payment method' ? { PaymentMethodId: id, CashFloat: 0 } : id;
    const saved = await this.changeRegister(current, { [list]: [...current[list], entry] });
    if (saved) this.#toasts.toast(`${added} added to the register`);
    return !!saved;
  }

  /** When the register is this device's, the change takes effect at once. */
  async changeRegister(register: Register, changes: Partial<Register>): Promise<Register | undefined> {
    const saved = await this.#writer.save(this.#writer.open(register), { changes });
    const current = this.#state.currentRegister;
    if (saved && current && saved.record.RegisterId === current.RegisterId)
      Object.assign(current, saved.record, { DefaultCustomer: current.DefaultCustomer });
    return saved?.record;
  }

  #ask(kind: OfferedKind): Promise<boolean> {
    const text = `${KINDS[kind].all} must be added to the register to function. Would you like to add this ${kind} to the current register?`;
    return this.#dialogs.confirm({ title: 'Add to register', text, yes: 'Yes, add now', no: "No,I'l add later" });
  }
}
