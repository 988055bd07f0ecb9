declare function require(path: string): { default: ILocale };

/**
 * The bundler turns a computed `require` of a relative path into a table of all the files that it can mean. So the
 * locales make one lazy chunk; a computed `import()` would make 140, which the service worker fetches one by one.
 */
export function findLocale(name: string): ILocale | undefined {
  try {
    return require(`../../../../../node_modules/dayjs/esm/locale/${name}.js`).default;
  } catch {
    return undefined;
  }
}
