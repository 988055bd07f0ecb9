import { inject, Injectable, type WritableSignal } from '@angular/core';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import type { Company } from '@model/company/company';
import { ModelFactory } from '@model/model-factory';
import { defer, map } from 'rxjs';
import { RecordWriter } from './record-writer';

/** Saves the company's own record, which the signed-in company follows. */
@Injectable({ providedIn: 'root' })
export class CompanyWriter {
  readonly #factory = inject(ModelFactory);
  readonly #localCopy = inject(StoreItems);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(RecordWriter);

  open(): Company {
    return this.#writer.open(this.#state.Company ?? this.#factory.createCompany());
  }

  /** Saves the copy that a page shows. False when it was not saved, which the user has then been told. */
  async save(shown: WritableSignal<Company>, changes?: Partial<Company>): Promise<boolean> {
    const saved = await this.#writer.save(shown, {
      changes,
      send: (company) =>
        defer(() => company.saveCompany()).pipe(
          map((isSaved) => (isSaved ? (company as unknown as Row<Company>) : null)),
        ),
      keep: () => this.#state.Company ?? shown(),
    });
    if (saved) this.#localCopy.refreshLocalCopy();
    return !!saved;
  }
}
