/**
 * Converts pictures between a data URL, a `Blob` and base64 text of limited size. The two
 * functions are independent and share no state.
 */
export function dataURLToBlob(dataUrl: string): Blob {
  const [, type = '', base64, data = ''] = /^data:([^;,]*)[^,]*?(;base64)?,(.*)$/s.exec(dataUrl) ?? [];
  const content = base64 ? Uint8Array.from(atob(data), (character) => character.charCodeAt(0)) : data;
  return new Blob([content], { type });
}

/** The picture as base64 text in the file's own format, scaled down to fit a square of `maxSide`. */
export async function shrinkImage(file: Blob, maxSide: number): Promise<string> {
  const picture = new Image();
  picture.src = URL.createObjectURL(file);
  try {
    await picture.decode();
  } finally {
    // The object URL holds on to the file until it is revoked, so this also runs when decoding
    // fails.
    URL.revokeObjectURL(picture.src);
  }

  // At most 1, so nothing is enlarged: with a `maxSide` of 400, 1600 by 800 gives 0.25, and 200 by
  // 100 stays as it is.
  const scale = Math.min(1, maxSide / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  // A side of 3 at a scale of 0.1 would round to 0, and a canvas without area has no picture to
  // encode.
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);

  const encoded = canvas.toDataURL(file.type);
  return encoded.slice(encoded.indexOf(',') + 1);
}
