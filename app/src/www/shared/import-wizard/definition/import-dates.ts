/*
 * Reads date texts with regular expressions built from format strings. A text is tried as ISO
 * first and then against the variants of the format; `read` turns a match into a date or refuses
 * it if there is no such day. Scoring uses the same parser, so a format's count tells how many
 * samples an import would read with it.
 */
import { dayjs, type Dayjs } from '@core/utilities/dates';

// The date library's strict mode would refuse "05/3/2024" as D/M/YYYY and "02:30 pm" as h:mm A, so tokens are read here.
const TOKENS: Partial<Record<string, string>> = {
  YYYY: '(?<year>\\d{4})',
  YY: '(?<year>\\d{2})',
  MM: '(?<month>\\d{2})',
  M: '(?<month>\\d{1,2})',
  DD: '(?<day>\\d{2})',
  D: '(?<day>\\d{1,2})',
  // Spreadsheet programs write 4:05.
  HH: '(?<hour>\\d{1,2})',
  h: '(?<hour>0?[1-9]|1[0-2])',
  mm: '(?<minute>\\d{2})',
  ss: '(?<second>\\d{2})',
  A: '(?<half>[AaPp])[Mm]',
};
/**
 * "YYYY" has to come before "YY", or a long year would be taken for two short ones and the group
 * `year` would be named twice, which a RegExp refuses.
 */
const TOKEN_OR_SYNTAX = /YYYY|YY|MM?|DD?|HH|h|mm|ss|A|[\\^$.*+?()[\]{}|]/g;
const TIME_PARTS = [' HH:mm', ' HH:mm:ss', ' h:mm A', ' h:mm:ss A', ' h:mmA', ' h:mm:ssA'];

/**
 * The second dash must equal the first: "2024-03-05" and "20240305" match, "2024-0305" does not.
 */
const ISO_DATE = /(?<year>\d{4})(?<dash>-?)(?<month>\d{2})\k<dash>(?<day>\d{2})/;
const ISO_TIME = /[T ](?<hour>\d{2})(?::?(?<minute>\d{2})(?::?(?<second>\d{2})(?:[.,](?<fraction>\d+))?)?)?/;
const ISO_ZONE = /Z|[+-]\d{2}(?::?\d{2})?/;
const ISO = new RegExp(`^${ISO_DATE.source}(?:${ISO_TIME.source}(?<zone>${ISO_ZONE.source})?)?$`);
const LAST_SHORT_YEAR_OF_THIS_CENTURY = 68;

/**
 * Patterns by format and time flag, kept because scoring reads every sample with every format.
 */
const candidates = new Map<string, RegExp[]>();

export interface DateFormatScore {
  format: string;
  matches: number;
}

/** Reads a date in local time. An ISO date wins over the format. */
export function parseImportDate(text: string, format: string): Dayjs | undefined {
  // Our own exports put two blanks before the time.
  const trimmed = text.trim().replace(/\s+/g, ' ');
  // A colon decides whether the variants with a time are tried or those without. Each pattern
  // spans the whole text, so one kind never matches the other.
  for (const pattern of [ISO, ...patternsOf(format, trimmed.includes(':'))]) {
    const date = read(trimmed, pattern);
    if (date) return date;
  }
  return undefined;
}

export function isIsoImportDate(text: string): boolean {
  return !!read(text.trim(), ISO);
}

/** How many samples each format reads. ISO dates do not count: they import whatever the format. */
export function scoreDateFormats(
  samples: readonly string[],
  formats: readonly string[],
): { sampleCount: number; scores: DateFormatScore[] } {
  const open = samples.filter((sample) => sample.trim() && !isIsoImportDate(sample));
  const matchesOf = (format: string) => open.filter((sample) => parseImportDate(sample, format)).length;
  return { sampleCount: open.length, scores: formats.map((format) => ({ format, matches: matchesOf(format) })) };
}

/** The format, also without leading zeros and with a short year. */
export function dateFormatVariants(format: string, withTime: boolean): string[] {
  const forms = [format, format.replace('DD', 'D').replace('MM', 'M')];
  // "DD/MM/YYYY" gives four dates: itself, "D/M/YYYY", "DD/MM/YY" and "D/M/YY". With the six time
  // parts that makes 24 variants. The set drops repeats, as for a format that has no leading
  // zeros.
  const dates = [...new Set([...forms, ...forms.map((form) => form.replace('YYYY', 'YY'))])];
  return withTime ? dates.flatMap((date) => TIME_PARTS.map((time) => date + time)) : dates;
}

function patternsOf(format: string, withTime: boolean): RegExp[] {
  const key = `${format}|${withTime}`;
  const patterns = candidates.get(key) ?? dateFormatVariants(format, withTime).map(toPattern);
  candidates.set(key, patterns);
  return patterns;
}

function toPattern(format: string): RegExp {
  // What is no token is regular expression syntax and gets escaped, so the points of "DD.MM.YYYY"
  // match points only.
  return new RegExp(`^${format.replace(TOKEN_OR_SYNTAX, (token) => TOKENS[token] ?? `\\${token}`)}$`);
}

function read(text: string, pattern: RegExp): Dayjs | undefined {
  const parts: Partial<Record<string, string>> | undefined = pattern.exec(text)?.groups;
  if (!parts) return undefined;

  const { year = '', month, day, hour = '0', minute = '0', second = '0', fraction = '', half, zone } = parts;
  // 12 am becomes 12 % 12 = 0, and 2 pm becomes 2 + 12 = 14.
  const hours = half ? (Number(hour) % 12) + (half.toUpperCase() === 'P' ? 12 : 0) : hour;
  const date = `${fullYear(year)}-${twoDigits(month)}-${twoDigits(day)}`;
  const stamp = `${date}T${twoDigits(hours)}:${twoDigits(minute)}:${twoDigits(second)}`;
  // 30 February would roll over into March.
  if (dayjs.utc(`${stamp}Z`).format('YYYY-MM-DDTHH:mm:ss') !== stamp) return undefined;

  // "+10" becomes "+10:00" and "+1030" becomes "+10:30", while "Z" stays as it is. Without a zone
  // the stamp is read as local time.
  const offset = zone?.replace(/^([+-]\d{2}):?(\d{2})?$/, (_, whole: string, rest = '00') => `${whole}:${rest}`);
  const moment = dayjs(`${stamp}.${fraction.padEnd(3, '0')}${offset ?? ''}`);
  return moment.isValid() ? moment : undefined;
}

function fullYear(year: string): string {
  if (year.length !== 2) return year;
  // "68" becomes 2068 and "69" becomes 1969.
  return (Number(year) > LAST_SHORT_YEAR_OF_THIS_CENTURY ? '19' : '20') + year;
}

function twoDigits(value: string | number = ''): string {
  return String(value).padStart(2, '0');
}
