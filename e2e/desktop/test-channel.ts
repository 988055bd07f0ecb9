/** Requests to this address never reach a network: the test host answers them. */
export const SHELL_URL = 'https://shell.invalid/';
export const OPEN_WINDOW = 'open-window';
export const NOTICE_EVENT = 'shell-notice';
