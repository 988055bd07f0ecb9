const THEME_COLORS: Partial<Record<string, string>> = {
  green: '#33691e',
  'light-blue': '#1e88e5',
  blue: '#01579b',
  red: '#d32f2f',
  purple: '#8e24aa',
  brown: '#6d4c41',
  yellow: '#fbc02d',
  cyan: '#3cbed4',
  teal: '#2a897c',
  'deep-orange': '#f65723',
  'blue-grey': '#607d8c',
  lime: '#c1cb34',
  amber: '#f9b202',
  pink: '#ed407b',
  indigo: '#3949ab',
  grey: '#bdbdbd',
  peach: '#f88a66',
  dark: '#616161',
  spring: '#66bb6a',
  chocolate: '#a1877e',
  'deep-purple': '#7f57c2',
};

export function getThemeColor(theme: string | null | undefined): string | undefined {
  return THEME_COLORS[theme ?? ''];
}
