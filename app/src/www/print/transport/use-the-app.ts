import { NotificationType } from '@model/messaging/notification';
import type { AppAdvice } from '@shared/notification/app-download-notice';

/** The web build cannot drive a receipt printer. */
export const USE_THE_APP: AppAdvice = {
  type: NotificationType.UseAppForPrints,
  mobile: {
    title: 'Use the app to print',
    limit: 'You are currently using the web version which is not capable of fully connecting to your POS printer(s).',
    remedy: 'To enable advanced print functions, download and install the app.',
    toast: 'Install the app to print',
  },
  desktop: {
    title: 'Use desktop version to print',
    limit: 'You are currently using the web version which is not capable of fully connecting to your POS printer.',
    remedy: 'To enable advanced print functions, download and install the desktop version.',
    toast: 'Install the app to enable advanced print functions',
  },
};
