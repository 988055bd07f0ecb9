/*
 * Supplies the values stamped into the templates, as one set for each brand under its lower-case
 * key.
 */
import settings from './settings.json';

const COMPANY = 'Vendaro Software Pty Ltd';

/** The values of the {{placeholders}} in the templates. */
export type DesktopBrand = Record<
  'appName' | 'appNameLower' | 'companyName' | 'companyLegalName' | 'domain' | 'installerHeader',
  string
>;

/**
 * `own` is spread last, so it replaces derived values. Subdomain and domain must join to an
 * absolute URL; otherwise the parser throws as soon as this module is loaded.
 */
function brand(key: keyof typeof settings.brands, appName: string, own: Partial<DesktopBrand> = {}): DesktopBrand {
  return {
    appName,
    appNameLower: key,
    companyName: COMPANY,
    companyLegalName: COMPANY,
    domain: new URL(settings.subdomain + settings.brands[key].domain).host,
    installerHeader: `./src/assets/images/brands/${key}/installerHeader.bmp`,
    ...own,
  };
}

export const DESKTOP_BRANDS = new Map([
  ['quillora', brand('quillora', 'Quillora', { companyLegalName: COMPANY.toUpperCase() })],
  ['vendaro', brand('vendaro', 'Vendaro', { installerHeader: './src/assets/images/loading.gif' })],
  ['kemrith', brand('kemrith', 'Kemrith')],
]);
