import { Injectable } from '@angular/core';
import type { Camera } from '@core/state/state-records';
import type { BarcodeDetector } from 'barcode-detector/ponyfill';
import { defer, filter, map, Observable, repeat, switchMap } from 'rxjs';

/** Between two looks: a slow device needs it for the taps on the dialog. */
const PAUSE_MS = 100;

/** Reads barcodes and QR codes from the device's cameras. The decoder loads with the first use. */
@Injectable({ providedIn: 'root' })
export class CameraReader {
  #detector: Promise<BarcodeDetector> | undefined;

  /** Rejects without permission or without a camera. */
  async getCameras(): Promise<Camera[]> {
    // A browser names its cameras only while the page is allowed to use one.
    const stream = await navigator.mediaDevices.getUserMedia({ video: true });
    const devices = await navigator.mediaDevices.enumerateDevices().finally(() => release(stream));
    return devices.filter(({ kind }) => kind === 'videoinput').map(({ deviceId, label }) => ({ id: deviceId, label }));
  }

  /** Shows the camera in `video` and emits each code seen. The camera is on for as long as this is subscribed. */
  read(cameraId: string, video: HTMLVideoElement, onStarted: () => void): Observable<string> {
    return cameraStream(cameraId).pipe(
      switchMap(async (stream) => {
        video.srcObject = stream;
        const [detector] = await Promise.all([(this.#detector ??= loadDetector()), video.play()]);
        onStarted();
        return detector;
      }),
      switchMap((detector) => defer(() => detector.detect(video).catch(() => [])).pipe(repeat({ delay: PAUSE_MS }))),
      map((codes) => codes.at(0)?.rawValue ?? ''),
      filter(Boolean),
    );
  }
}

function cameraStream(cameraId: string): Observable<MediaStream> {
  return new Observable((subscriber) => {
    navigator.mediaDevices.getUserMedia({ video: { deviceId: { exact: cameraId } } }).then(
      (stream) => {
        // Runs at once when the subscriber left while the camera was starting.
        subscriber.add(() => release(stream));
        subscriber.next(stream);
      },
      (error: unknown) => subscriber.error(error),
    );
  });
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

async function loadDetector(): Promise<BarcodeDetector> {
  const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
  const locateFile = (file: string) => new URL(`assets/scanner/${file}`, document.baseURI).href;
  prepareZXingModule({ overrides: { locateFile } });
  return new BarcodeDetector();
}
