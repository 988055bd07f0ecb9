/*
 * Builds a translation loader that fetches the JSON text file named after the requested language.
 */
import type { HttpClient } from '@angular/common/http';
import type { TranslateLoader, TranslationObject } from '@ngx-translate/core';

export function createTranslateLoader(http: HttpClient): TranslateLoader {
  return { getTranslation: (language) => http.get<TranslationObject>(`./assets/i18n/${language}.json`) };
}
