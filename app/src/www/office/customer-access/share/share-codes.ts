import { shortenGuid } from '@core/utilities/guid';

export interface Embedding {
  storeId: string;
  /** Pixels; 0 or empty sets no size. */
  width?: number | null;
  height?: number | null;
}

/** @param page the address of the page, up to the store's id */
export function shareCodes(page: string, { storeId, width, height }: Embedding) {
  const address = page + shortenGuid(storeId);
  const given = (sizes: object) => Object.entries(sizes).filter(([, pixels]) => pixels) as [string, number][];
  const attributes = given({ width, height }).map(([name, pixels]) => ` ${name}="${pixels}px"`);
  const query = given({ height, width }).map(([name, pixels]) => `${name}=${pixels}`);
  return {
    iframeSource: `<iframe src="${address}" frameborder="0"${attributes.join('')}></iframe>`,
    pageLink: query.length ? `${address}?${query.join('&')}` : address,
  };
}
