import type { ThemeType } from '../state/state-records';

/** The classes that give a container its theme: "dark-green" and "dark". */
export function themeClasses(theme: string | undefined, type: ThemeType | undefined): string[] {
  if (!theme || !type) return [];
  const tone = type.toLowerCase();
  return [`${tone}-${theme}`, tone];
}
