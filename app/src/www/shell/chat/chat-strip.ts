/*
 * Decides when the chat button is shown, from two sources: the user's start-up preference and
 * requests sent through the shared state. Both end in the same `isChatOpen` flag, which other code
 * can set as well.
 */
import { CdkOverlayOrigin } from '@angular/cdk/overlay';
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { PopOver } from '@shared/pop-over/pop-over';
import { ChatPages } from '@www/integrations/chat/chat-pages';
import { debounceTime, delay, filter, map, merge } from 'rxjs';
import { ChatSwitch } from './chat-switch';
import { LiveChat } from './live-chat';

const START_UP_DELAY_MS = 2000;

/** The floating button that opens the support chat. */
@Component({
  selector: 'chat-strip',
  imports: [CdkOverlayOrigin, KIT, LiveChat, PopOver],
  templateUrl: './chat-strip.html',
  styleUrl: './chat-strip.scss',
})
export class ChatStrip {
  protected readonly chatSwitch = inject(ChatSwitch);
  protected readonly state = inject(StateProvider);
  protected readonly isExpanded = signal(false);

  constructor() {
    const { isConnected } = inject(ChatPages);
    // Waits until the user has stayed the same for two seconds. Nothing comes through without a
    // connection, without the preference, or while there is a current store id. It can only ask to
    // open, so it never closes the chat.
    const wantedAtStartUp = toObservable(computed(() => this.state.currentStoreUser?.User)).pipe(
      debounceTime(START_UP_DELAY_MS),
      filter((user) => isConnected && !!user?.Preferences.showLiveChatAtStartup && !this.state.currentStoreId),
      map(() => true),
    );
    // The zero delay moves the change to a later task, out of the code that made the request.
    merge(wantedAtStartUp, this.state.showLiveChat.pipe(delay(0)))
      .pipe(takeUntilDestroyed())
      .subscribe((isShown) => (this.state.isChatOpen = isShown));
  }
}
