/*
 * Checks the iframe code and the page link for given, missing and zero sizes.
 */
import { expect, it } from 'vitest';
import { shareCodes } from './share-codes';

// The rows hold width, height, the iframe's attributes and the link's query. Width comes first in
// the attributes, height in the query.
it.each([
  [1000, 700, ' width="1000px" height="700px"', '?height=700&width=1000'],
  [null, 700.5, ' height="700.5px"', '?height=700.5'],
  [400, 0, ' width="400px"', '?width=400'],
  [null, null, '', ''],
])('writes a size of %s by %s', (width, height, attributes, query) => {
  const address = 'https://shop.example/customerapp/AAAAAAAAAAAAAAAAAAAAAQ';
  const storeId = '00000000-0000-0000-0000-000000000001';
  expect(shareCodes('https://shop.example/customerapp/', { storeId, width, height })).toEqual({
    iframeSource: `<iframe src="${address}" frameborder="0"${attributes}></iframe>`,
    pageLink: address + query,
  });
});
