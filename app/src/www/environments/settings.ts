import appSettings from '../../../settings.json';

/** Every address, key and mailbox of the build; see docs/settings.md. */
export const settings = appSettings;
