/*
 * Joins each brand's fixed traits with its entry in the settings, then finds the build's brand by
 * its word and other brands by web domain. Both lookups fall back to the first brand of the table.
 */
import { settings } from './settings';

const ALL_FEATURES = {
  enableProgressTracking: true,
  enableDueDateTimeTracking: true,
  enableCollectionTracking: true,
  enableAddingSubItems: true,
};

const NO_FEATURES = {
  enableProgressTracking: false,
  enableDueDateTimeTracking: false,
  enableCollectionTracking: false,
  enableAddingSubItems: false,
};

/**
 * The single flags must follow NO_FEATURES, because the later value wins; put before it, they
 * would be switched off again.
 */
const TRAITS = {
  vendaro: { appName: 'Vendaro', defaultTheme: 'green', ...ALL_FEATURES },
  kemrith: { appName: 'Kemrith', defaultTheme: 'amber', ...NO_FEATURES, enableProgressTracking: true },
  quillora: { appName: 'Quillora', defaultTheme: 'teal', ...NO_FEATURES, enableDueDateTimeTracking: true },
  ploventa: { appName: 'Ploventa', defaultTheme: 'blue', ...ALL_FEATURES },
};

type BrandWord = keyof typeof TRAITS;

/**
 * The settings are spread last, so a key there overrides the trait of the same name.
 */
function describeBrand(word: BrandWord) {
  return { word, ...TRAITS[word], ...settings.brands[word] };
}

export type Brand = ReturnType<typeof describeBrand>;

const BRANDS = (Object.keys(TRAITS) as BrandWord[]).map(describeBrand);

/** The brand that this build is made for. */
export const BUILD_BRAND = BRANDS.find(({ word }) => word === settings.brand) ?? describeBrand('vendaro');

/** The brand with that web domain; any other domain counts as Vendaro. */
export function brandOfDomain(domain: string): Brand {
  return BRANDS.find((brand) => brand.domain === domain) ?? describeBrand('vendaro');
}
