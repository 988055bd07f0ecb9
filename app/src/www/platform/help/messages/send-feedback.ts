/*
 * Keeps feedback in one object, with the sender's details and platform filled in beforehand, and
 * posts it to Feedbacks. The type comes from the panel's signal, the route's parameter or, in a
 * dialog, from the opener, and setHeader turns it into a heading. Sending and its state come from
 * SupportForm.
 */
import { Component, inject, type OnInit, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { KIT } from '@shared/kit';
import { HelpDialogs } from '../help-dialogs';
import { SenderFields } from './sender-fields';
import { injectSenderPlatform } from './sender-platform';
import { StarRating } from './star-rating';
import { type Sender, SupportForm } from './support-form';

interface Feedback extends Sender {
  FeedbackType?: string;
  Rating?: number;
  Description?: string;
  Platform?: string;
  Browser?: string;
}

const HEADERS = new Map<string | undefined, (appName: string) => string>([
  ['Like', (appName) => `What do you like about ${appName}?`],
  ['Dislike', (appName) => `What do you dislike about ${appName}?`],
  ['Suggestion', (appName) => `Tell us your suggestions for improving ${appName}`],
]);

@Component({
  selector: 'send-feedback',
  imports: [KIT, SenderFields, StarRating],
  templateUrl: './send-feedback.html',
})
export class SendFeedbackComponent extends SupportForm implements OnInit {
  readonly #help = inject(HelpDialogs);
  readonly #route = inject(ActivatedRoute);

  /**
   * Both presets are read once, at construction, so a later change of the session does not reach
   * the form.
   */
  readonly feedback: Feedback = { ...this.presetSender(), ...injectSenderPlatform() };
  protected readonly feedbackSent = this.isSent.asReadonly();
  protected readonly header = signal('');

  /** A dialog's opener sets the type itself. */
  ngOnInit(): void {
    if (this.dialog) return;
    // Read here and not in the constructor, because the doNotNavigate input has no bound value
    // there yet.
    this.feedback.FeedbackType = this.doNotNavigate()
      ? this.#help.panelFeedbackType()
      : (this.#route.snapshot.paramMap.get('feedbacktype') ?? undefined);
    this.setHeader();
  }

  setHeader(): void {
    const header = HEADERS.get(this.feedback.FeedbackType);
    // A missing or unknown type leaves the header as it was, at first empty. With 'Like' and the
    // appName Demo it becomes "What do you like about Demo?".
    if (header) this.header.set(header(this.state.appName));
  }

  protected sendFeedback(): Promise<void> {
    return this.send('Feedbacks', this.feedback);
  }
}
