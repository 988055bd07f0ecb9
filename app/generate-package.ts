// Usage: generate-package [brand]. Stamps the brand into the desktop program's package description and main script.
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { DESKTOP_BRANDS, type DesktopBrand } from './desktop-brands';

function fail(message: string): never {
  console.error(`❌ ${message}`);
  process.exit(1);
}

/**
 * `fail` ends the process and has the type never, so callers receive a T and no later step runs
 * after a failure.
 */
function orFail<T>(failure: string, step: () => T): T {
  try {
    return step();
  } catch (error) {
    fail(`${failure}: ${String(error)}`);
  }
}

function stamp(template: string, brand: DesktopBrand): string {
  // The value is passed as a function because replaceAll would interpret patterns such as $& in a
  // plain string. Placeholders that are no key of the brand stay in the text.
  return Object.entries(brand).reduce((text, [key, value]) => text.replaceAll(`{{${key}}}`, () => value), template);
}

function generate(templateName: string, outputName: string, brand: DesktopBrand): void {
  const templatePath = join(import.meta.dirname, templateName);
  const outputPath = join(import.meta.dirname, outputName);
  const template = orFail(`Failed to read ${templatePath}`, () => readFileSync(templatePath, 'utf8'));
  orFail(`Failed to write ${outputPath}`, () => writeFileSync(outputPath, stamp(template, brand)));
  console.log(`✅ Generated ${basename(outputPath)} for brand "${brand.appName}"`);
}

/**
 * Without an argument this is 'quillora'. The map's keys are lower-case, so 'KEMRITH' has to
 * become 'kemrith' to be found.
 */
const key = (process.argv[2] ?? 'quillora').toLowerCase();
const brand =
  DESKTOP_BRANDS.get(key) ??
  fail(`Unknown brand: "${key}". Valid options are: ${[...DESKTOP_BRANDS.keys()].join(', ')}`);

generate('package.template.json', 'package.json', brand);
generate('main.template.ts', 'src/main.ts', brand);
