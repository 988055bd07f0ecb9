/*
 * Packs what a card request tells about itself into one text: the application's name and version,
 * the device, a link to the sale or invoice, and whether to ask for a tip.
 */
import { Utilities } from '@core/utilities/utilities';
import Bowser from 'bowser';

interface PaymentDescription {
  appName: string;
  version: string;
  reference: string;
  requestRef: string;
  asksForTip: boolean;
}

/** Describes the application and the payment to the processor, as Base64 of JSON. */
export function encodeAppInfo({ appName, version, reference, requestRef, asksForTip }: PaymentDescription): string {
  const browser = Bowser.getParser(navigator.userAgent);
  const appInfo = {
    applicationInfo: {
      externalPlatform: { name: appName, version, integrator: appName },
      merchantApplication: { name: appName, version },
      merchantDevice: { os: browser.getOSName(), osVersion: browser.getBrowserVersion() },
    },
    metadata: { Transaction: linkOf(reference), RequestRef: requestRef, SoftwareVersion: version },
    tenderOption: asksForTip ? 'AskGratuity' : '',
  };
  // btoa throws on characters above U+00FF, so the JSON becomes UTF-8 bytes first, one character
  // per byte. An "é" in appName goes in as two.
  return btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(appInfo))));
}

function linkOf(reference: string): string {
  if (reference.startsWith('Batch')) return 'This payment is a batch payment';
  const page = reference.startsWith('Inv-') ? 'invoice' : 'transaction';
  // "Inv-S: 12" ends in /invoice/12 and "T-SR: 7" in /transaction/7. A reference without such a
  // prefix is kept whole.
  return `${Utilities.getHost()}/${page}/${reference.replace(/^(Inv-[OS]|T-(O|S|SR)): /, '')}`;
}
