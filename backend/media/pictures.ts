/*
 * Serves stored images by their id, and draws barcodes and QR codes from a value in the query. The
 * type of an image is not stored with it here but read from its first bytes.
 */
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { contextOf, type Services } from '../frame/context';
import { images } from './images-controller';

const SYMBOLS = {
  code39: { bcid: 'code39ext', height: 8 },
  qrcode: { bcid: 'qrcode' },
};

/** How each kind of picture begins. */
const SIGNATURES = {
  'image/jpeg': /^\xff\xd8/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF/,
  'image/svg+xml': /^<(svg|\?xml)/,
};

const symbolQuery = z.object({ value: z.string().min(1).max(500) });

/** The addresses that receipts, mails and pages load pictures from, without a token. */
export function servePictures(app: FastifyInstance, services: Services): void {
  app.get<{ Params: { imageId: string } }>('/api/images/:imageId', (request, reply) => {
    const image = images.findPublic(contextOf(services), request.params.imageId);
    if (!image) return reply.code(404).send();
    const bytes = Buffer.from(image.ImageData, 'base64');
    // An uploaded SVG must not run script in the interface's origin.
    return reply.type(typeOf(bytes)).header('content-security-policy', 'sandbox').send(bytes);
  });

  for (const [name, symbol] of Object.entries(SYMBOLS)) {
    // Each key of SYMBOLS becomes an address, such as /api/ext/qrcode, and its value goes to the
    // drawing library as options.
    app.get(`/api/ext/${name}`, async (request, reply) => {
      const { toBuffer } = await import('bwip-js/node');
      try {
        const text = symbolQuery.parse(request.query).value;
        const png = await toBuffer({ ...symbol, text, scale: 3, padding: 4, backgroundcolor: 'FFFFFF' });
        return await reply.type('image/png').send(png);
      } catch {
        // Both a value outside 1 to 500 characters and one that the symbol cannot hold end here.
        return reply.code(400).send('The value cannot be drawn.');
      }
    });
  }
}

function typeOf(bytes: Buffer): string {
  // In latin1 each byte is one character, so that a pattern such as \xff\xd8 can match raw bytes.
  const start = bytes.toString('latin1', 0, 8);
  return Object.entries(SIGNATURES).find(([, signature]) => signature.test(start))?.[0] ?? 'image/png';
}
