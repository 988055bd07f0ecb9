/*
 * Runs the real scan dialog in a browser whose cameras are replaced by canvas streams. The code
 * picture is drawn only into the stream requested for the back camera, so a scan can succeed only
 * while that one is in use. Each symbol is scanned twice, the second time without touching the
 * camera list.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { setUpDevice } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { afterEach, describe, expect, inject, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { scanWithCamera } from './scan-with-camera';

/** Two cameras, of which only the back one is pointed at a code. Gives every stream that was opened. */
async function pointBackCameraAt(symbol: string): Promise<MediaStream[]> {
  const picture = await createImageBitmap(await (await fetch(`${inject('backendUrl')}/api/ext/${symbol}`)).blob());
  // The label doubles as the device id, so the constraints handed to `getUserMedia` reveal which
  // camera was asked for.
  const cameras = ['Front', 'Back'].map((label) => ({ kind: 'videoinput', deviceId: label, label }));
  const streams: MediaStream[] = [];
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(cameras as MediaDeviceInfo[]);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation((wanted) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 800, height: 600 });
    const stream = canvas.captureStream();
    const frame = canvas.getContext('2d') as CanvasRenderingContext2D;
    frame.fillStyle = 'white';
    frame.fillRect(0, 0, canvas.width, canvas.height);
    // Any other camera shows a plain white frame, in which there is no code to find.
    if (JSON.stringify(wanted).includes('Back')) frame.drawImage(picture, 100, 100);
    streams.push(stream);
    return Promise.resolve(stream);
  });
  return streams;
}

describe('Scanner', () => {
  afterEach(() => void vi.restoreAllMocks());

  it.each(['code39', 'qrcode'])(
    'reads a %s with the camera chosen, keeps that camera, and lets go of it',
    async (symbol) => {
      await setUpDevice({}, WIDGET_PROVIDERS);
      const streams = await pointBackCameraAt(`${symbol}?value=A-1042`);
      const scan = () => firstValueFrom(scanWithCamera(TestBed.inject(DialogProvider)));

      const first = scan();
      await page.getByRole('combobox', { disabled: false }).click();
      await page.getByRole('option', { name: 'Back' }).click();
      // The array awaits in order: the second dialog opens only after the first has given its
      // code, and finds one only if the choice of Back was kept.
      expect([await first, await scan()]).toEqual(['A-1042', 'A-1042']);
      // A stream is active while one of its tracks is live, so an empty list means that every
      // opened camera was stopped.
      expect(streams.filter(({ active }) => active)).toEqual([]);
    },
  );
});
