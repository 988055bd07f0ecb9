/*
 * Lets the user have a code mailed and confirm with it that the account is to be deleted.
 * MailedCode is given the two back-end paths and the error texts, and its result decides whether
 * the state is marked.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { MailedCode } from '../mailed-code';

@Component({
  selector: 'account-deletion',
  imports: [KIT],
  templateUrl: './account-deletion.html',
  styleUrl: '../account.scss',
  viewProviders: [JOIN_ENCLOSING_FORM],
})
export class AccountDeletion {
  protected readonly state = inject(StateProvider);
  protected readonly deletion = new MailedCode({
    sendPath: 'jwt/SendDeleteAccountEmail',
    confirmPath: 'jwt/DeleteAccount',
    notSent: 'Error deleting store',
    notConfirmed: 'Error deleting your account.',
  });

  /**
   * If confirm does not succeed, the mark in the state stays as it was.
   */
  protected async confirmAccountDeleteCode(): Promise<void> {
    if (await this.deletion.confirm()) this.state.accountMarkedToDelete = true;
  }
}
