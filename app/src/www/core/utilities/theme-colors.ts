/** In the order in which they are offered. */
const THEME_COLORS: Partial<Record<string, string>> = {
  green: '#33691e',
  blue: '#01579b',
  'light-blue': '#1e88e5',
  red: '#d32f2f',
  purple: '#8e24aa',
  brown: '#6d4c41',
  yellow: '#fbc02d',
  grey: '#bdbdbd',
  'blue-grey': '#607d8c',
  cyan: '#3cbed4',
  'deep-orange': '#f65723',
  pink: '#ed407b',
  amber: '#f9b202',
  lime: '#c1cb34',
  teal: '#2a897c',
  indigo: '#3949ab',
  peach: '#f88a66',
  chocolate: '#a1877e',
  spring: '#66bb6a',
  'deep-purple': '#7f57c2',
  dark: '#616161',
};

/**
 * Object keys like these keep the order in which they are written, so moving an entry of the table
 * also moves it in the list.
 */
export const THEME_NAMES = Object.keys(THEME_COLORS);

/**
 * A missing theme and an unlisted name such as "black" both give undefined, so the caller has to
 * bring a fallback.
 */
export function getThemeColor(theme: string | null | undefined): string | undefined {
  return THEME_COLORS[theme ?? ''];
}
