/*
 * Tests the provider on the real English text file, served through a mocked HTTP call, so a wrong
 * entry in the file fails here just as wrong code does.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import english from '@www/assets/i18n/en.json';
import persian from '@www/assets/i18n/fa.json';
import { expect, it } from 'vitest';
import { ConfigurationProvider } from './configuration-provider';

function loadConfiguration(): ConfigurationProvider {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const configuration = TestBed.inject(ConfigurationProvider);
  // The request goes out only on subscribing; the flush below answers it before the function
  // returns, so tests can read texts at once.
  configuration.init().subscribe();
  TestBed.inject(HttpTestingController).expectOne('./assets/i18n/en.json').flush(english);
  return configuration;
}

/**
 * Lists the dotted paths of all leaves: { A: { B: 'x' } } gives ['A.B'].
 */
function keysOf(node: unknown, path = ''): string[] {
  if (typeof node !== 'object' || node === null) return [path];
  return Object.entries(node).flatMap(([name, child]) => keysOf(child, path ? `${path}.${name}` : name));
}

it('follows dotted keys, and gives nothing for one that leads nowhere', () => {
  const configuration = loadConfiguration();
  expect(configuration.instant('STATUS.PAID')).toBe('Paid');
  expect(configuration.instant('STATUS.MISSING.PAID')).toBeUndefined();
});

it('has a menu table with each entry named by its key, and one page for each route', () => {
  const configuration = loadConfiguration();
  const { menus } = configuration;
  expect(Object.keys(configuration.instant('MENUS') ?? {})).toEqual(menus.map(({ KEY }) => String(KEY)));

  const routes = menus.filter(({ KEY }) => KEY < 300).map(({ ROUTE }) => ROUTE);
  // Keeps routes that are missing or came up before: ['a', 'b', 'a'] leaves ['a'].
  expect(routes.filter((route, index) => !route || routes.indexOf(route) !== index)).toEqual([]);
});

it('has every text in Persian too', () => {
  const translated = keysOf(persian);
  // These two tables are left out because the provider reads them from the English file in any
  // language.
  const texts = keysOf(english).filter((key) => !/^(MENUS|SETTINGS\.TEMPLATES\.TYPES)\./.test(key));
  expect(texts.filter((key) => !translated.includes(key))).toEqual([]);
});
