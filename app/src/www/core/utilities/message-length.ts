/** The default alphabet of 3GPP TS 23.038, without its escape code. */
const GSM_BASIC = new Set(
  '@£$¥èéùìòÇ\nØø\rÅåΔ_ΦΓΛΩΠΨΣΘΞÆæßÉ !"#¤%&\'()*+,-./0123456789:;<=>?' +
    '¡ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÑÜ§¿abcdefghijklmnopqrstuvwxyzäöñüà',
);
/** Each is sent as the escape code and one more. */
const GSM_EXTENSION = new Set('^{}\\[~]|€');

/** A message of several segments spends part of each on the header that joins them. */
const SEGMENT_SIZES = {
  GSM_7BIT: { single: 160, joined: 153 },
  GSM_7BIT_EXT: { single: 160, joined: 153 },
  UTF16: { single: 70, joined: 67 },
};

/** The number of text-message segments that the text takes. */
export function getMessageLength(text: string | null | undefined): number {
  const units = (text ?? '').split('');
  const encoding = encodingOf(units);
  const escapes = encoding === 'GSM_7BIT_EXT' ? units.filter((unit) => GSM_EXTENSION.has(unit)).length : 0;
  const length = units.length + escapes;
  const { single, joined } = SEGMENT_SIZES[encoding];
  return Math.ceil(length / (length > single ? joined : single));
}

function encodingOf(units: string[]): keyof typeof SEGMENT_SIZES {
  const beyondBasic = units.filter((unit) => !GSM_BASIC.has(unit));
  if (!beyondBasic.length) return 'GSM_7BIT';
  return beyondBasic.every((unit) => GSM_EXTENSION.has(unit)) ? 'GSM_7BIT_EXT' : 'UTF16';
}
