/**
 * Numbers the printer kinds, which also decide a print template's line width.
 */
export enum PrinterType {
  Epson_Thermal = 0,
  Star_Thermal = 1,
  Bixolon_SRP275_Impact = 2,
  Bixolon_SRP270_Impact = 3,
  Epson_TM_U220 = 4,
}
