import { expect, it } from 'vitest';
import { findInstaller, isOutdated } from './versions';

it.each([
  ['18.5.7', 18.57, false],
  ['18.5.6', '18.57', true],
  ['18.5.10', 18.57, false],
  ['18.5.7', '18.512', true],
  ['18.10.0', 18.6, false],
  ['18.5.7', 19, true],
  ['18.5.7', '19.0.0', false],
  ['18.5.7', null, false],
  ['beta', 19, false],
])('version %s against the minimum %s is outdated: %s', (running, minimum, outdated) => {
  expect(isOutdated(running, minimum)).toBe(outdated);
});

it.each([
  ['windows', 'files:\r\n  - URL:  Setup.exe \r\npath: Other.exe', 'https://site/Setup.exe'],
  ['macos', '  - url: App.zip\n  - url: App.dmg.blockmap\n  - url: https://cdn/App.dmg', 'https://cdn/App.dmg'],
  ['macos', '  - url: App.zip', ''],
  ['windows', '', ''],
])('finds the %s installer in %j', (os, feed, address) => {
  expect(findInstaller(feed, os, 'https://site/')).toBe(address);
});
