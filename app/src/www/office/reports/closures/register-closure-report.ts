/*
 * Lists register closures for a range of days, opens one for review and deletes one after
 * confirmation. Loading fills the `closures` signal, and deletion edits the same signal before the
 * server has answered, so a reload and a deletion can overlap. The review dialog takes its closure
 * from the shared state and not from an argument.
 */
import { Component, inject, Injector, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { refusalIn } from '@core/http/call-outcome';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ReportReader } from '@core/storage/report-reader';
import { dayjs } from '@core/utilities/dates';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { RegisterClosure } from '@model/register/register-closure';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { DifferenceChip } from '@www/counter/closing/closure-rows/difference-chip';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { ReportControls } from '../frame/report-controls';
import { ReportRange } from '../frame/report-range';
import { RegisterClosureReview } from './register-closure-review';

@Component({
  selector: 'register-closure-report',
  imports: [DifferenceChip, EmailMenu, KIT, PrintMenu, ReportControls, UserIdToDisplayNamePipe],
  templateUrl: './register-closure-report.html',
  styles: `
    li {
      padding-inline-end: var(--space-1);
      &:not(:first-child) {
        border-block-start: var(--app-border);
      }
    }
    ul {
      margin-block: 0;
    }
    .list-row {
      flex-wrap: wrap;
    }
    .list-row-text {
      flex-basis: 220px;
    }
  `,
  host: { class: 'page' },
})
export class RegisterClosureReport {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #reader = inject(ReportReader);
  readonly #toasts = inject(ToastProvider);

  protected readonly state = inject(StateProvider);
  protected readonly emails = inject(EmailServiceProvider);
  protected readonly printing = inject(PrintServiceProvider);
  protected readonly load = new LatestLoad();
  protected readonly range = new ReportRange(dayjs().subtract(1, 'day'));
  protected readonly closures = signal<RegisterClosure[]>([]);
  protected readonly templateTypes = [TemplateType.Register];

  constructor() {
    void this.updateReport();
  }

  /**
   * When the load yields nothing, the closures already listed stay. The rows arrive as plain
   * objects and have to become models, since deletion calls a method on them. The factory method
   * is passed detached from its object, so it must work without `this`.
   */
  protected async updateReport(): Promise<void> {
    const rows = await this.load.run(this.#reader.list<object>('RegisterClosures', 'GetReport', this.range.days()));
    if (rows) this.closures.set(fillAll(this.#factory.createRegisterClosure, rows));
  }

  protected showDetails(closure: RegisterClosure): void {
    // Has to come before the dialog opens, because the review reads this field while it is being
    // constructed.
    this.state.currentRegisterClosure = closure;
    // Passing this component's injector lets the dialog resolve the providers that were set on the
    // route.
    this.#dialogs.openFullScreenNarrow(RegisterClosureReview, { injector: this.#injector });
  }

  /**
   * Nothing is deleted until the user presses "Yes"; a toast that merely times out does nothing.
   */
  protected deletePermanently(closure: RegisterClosure): void {
    this.#toasts
      .toast('Are you sure you want to delete closure report permanently?', 'Yes')
      .onAction()
      .subscribe(() => void this.#delete(closure));
  }

  /**
   * Takes the row out at once and puts it back if the call fails. For A, B, C, deleting B notes
   * place 1 and shows A, C; a refusal inserts B at 1 again, giving A, B, C.
   */
  async #delete(closure: RegisterClosure): Promise<void> {
    // Compares ids, not objects, because a reload replaces every model with a new one.
    const isIt = ({ RegisterClosureId }: RegisterClosure) => RegisterClosureId === closure.RegisterClosureId;
    // Must be read before the row is removed. It is -1 if the closure is no longer listed, and
    // then nothing is put back.
    const place = this.closures().findIndex(isIt);
    this.closures.update((closures) => closures.filter((other) => !isIt(other)));

    const reply = await this.#busy.during(closure.delete(closure.RegisterClosureId));
    // Both a missing reply and a reply that carries a refusal count as failure.
    if (reply && !refusalIn(reply)) return;
    // A reload meanwhile may have brought it back.
    if (place >= 0 && !this.closures().some(isIt))
      this.closures.update((closures) => closures.toSpliced(place, 0, closure));
    // Shown on each failure, even when the row was already back in the list.
    this.#toasts.toastError('The closure report could not be deleted.');
  }
}
