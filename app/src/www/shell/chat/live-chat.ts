/*
 * Embeds the chat page for the assistant or the staff and loads what the staff option needs, each
 * part only when it is wanted. Opening the pop-over triggers the certificate check, and switching
 * to the staff triggers the loading of their list.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DomSanitizer } from '@angular/platform-browser';
import { KIT } from '@shared/kit';
import { ChatPages, type ChatType } from '@www/integrations/chat/chat-pages';
import { Bitrix24Provider } from '@www/integrations/chat/bitrix24-provider';

/** The support chat: the assistant, and the staff when the back-end offers them. */
@Component({
  selector: 'live-chat',
  imports: [KIT],
  templateUrl: './live-chat.html',
  styleUrl: './live-chat.scss',
})
export class LiveChat {
  readonly #bitrix24Provider = inject(Bitrix24Provider);
  readonly #chatPages = inject(ChatPages);
  readonly #sanitizer = inject(DomSanitizer);

  /** Whether the pop-over around the chat is open. Each change starts afresh. */
  readonly state = input(false);

  /**
   * The source's value is not used, but each change of it runs the computation again and so
   * returns the chat to the assistant.
   */
  protected readonly chatType = linkedSignal<boolean, ChatType>({ source: this.state, computation: () => 'AI' });
  protected readonly page = computed(() =>
    this.#sanitizer.bypassSecurityTrustResourceUrl(this.#chatPages.address(this.chatType())),
  );

  readonly #certificate = rxResource({
    // A resource stays idle while its params are `undefined`, so `false` is turned into that.
    // Reopening the pop-over checks again.
    params: () => this.state() || undefined,
    stream: () => this.#bitrix24Provider.CheckServerCertificate(),
  });
  readonly #staff = rxResource({
    params: () => this.chatType() === 'Us' || undefined,
    stream: () => this.#bitrix24Provider.GetDepartmentUsers(),
  });

  protected readonly sertificateValue = computed(() => this.#certificate.value() === true);
  protected readonly checkingUsers = this.#staff.isLoading;
  /**
   * A list that has not been loaded counts as nobody online.
   */
  protected readonly usersOnLine = computed(() => !!this.#staff.value()?.some(({ status }) => status === 'online'));
}
