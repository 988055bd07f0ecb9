export const HELP_HOME = '/help';
export const TRAINING_VIDEOS = '/help/training-videos';
export const SUPPORT_TICKET = '/help/create-support-ticket';

/** What the ground needs of the help area, which supplies it at start-up. */
export abstract class HelpScreens {
  /** Shows a help address beside the page, or over it when there is no room. */
  abstract openHelp(path: string): Promise<void>;
  /** Opens the feedback form with no kind of feedback chosen. */
  abstract askForFeedback(): Promise<void>;
}
