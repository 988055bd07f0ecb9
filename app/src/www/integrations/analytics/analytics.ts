/**
 * Describes a page view and the service, also an injection token, that sends it.
 */
export interface PageView {
  page_title: string;
  page_path: string;
  page_location: string;
}

export abstract class Analytics {
  abstract readonly isAvailable: boolean;
  abstract sendPageView(view: PageView): void;
}
