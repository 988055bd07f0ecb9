/*
 * Checks the picker's default and its reports in a browser, and its fixed list of codes against
 * the data of libphonenumber-js.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { getCountries, getCountryCallingCode } from 'libphonenumber-js';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { CountryCodePicker } from './country-code-picker';
import { OTHER_COUNTRIES } from './dial-codes';

describe('CountryCodePicker', () => {
  // The lower-case "nz" must still be recognised. The default is reported like a choice, so 64
  // comes before the 995 that the user picks.
  it("starts with the visitor's code and reports each choice", async () => {
    setUpWidgets().currentVisitorInfo = { CountryCode: 'nz' };
    const sent: string[] = [];
    (await render(CountryCodePicker)).componentInstance.countryCodeChange.subscribe((code) => sent.push(code));
    await page.getByText('New Zealand (+64)').click();
    expect(page.getByRole('option').elements()).toHaveLength(210);
    await page.getByRole('option', { name: 'Georgia (+995)' }).click();
    expect(sent).toEqual(['64', '995']);
  });

  it('lists codes that are in use, apart from two that are only reserved', () => {
    const inUse = new Set<string>(getCountries().map((country) => getCountryCallingCode(country)));
    // The library gives 1 for territories such as Anguilla, so 1264 is cut to 1 before the
    // comparison.
    const others = OTHER_COUNTRIES.filter(({ code }) => !inUse.has(code.replace(/^1\d{3}$/, '1')));
    expect(others.map(({ label }) => label)).toEqual(['Vatican City (+379)', 'Yemen (North)(+969)']);
  });
});
