/*
 * Plays a camera's picture in a dialog and closes it with the first code read. After the first
 * render it settles on a camera: the one in the shared state, else the one remembered on the
 * device, else the first in the list. Picking another in the dialog stores the choice and replaces
 * the running reading. The state outlives the dialog, so a later opening can skip both lookups.
 */
import { afterNextRender, Component, DestroyRef, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom, map, type Subscription, take, timer } from 'rxjs';
import { KIT } from '../kit';
import { CameraReader } from './camera-reader';

const CAMERA_CHOICE_DELAY_MS = 1500;

/** A dialog that closes with the first code that the camera sees. A camera that fails leaves it open and empty. */
@Component({
  selector: 'scanner',
  imports: [KIT],
  templateUrl: './scanner.html',
  styleUrl: './scanner.scss',
})
export class Scanner {
  protected readonly dialog = inject<MatDialogRef<Scanner, string>>(MatDialogRef);
  protected readonly state = inject(StateProvider);
  protected readonly isSwitching = signal(false);
  /**
   * Undefined until the delay has passed, then true for the rest of the dialog's life.
   */
  protected readonly timeoutPassed = toSignal(timer(CAMERA_CHOICE_DELAY_MS).pipe(map(() => true)));
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  readonly #destroyRef = inject(DestroyRef);
  readonly #localStore = inject(LocalStorageProvider);
  readonly #reader = inject(CameraReader);
  readonly #beep = new Audio('assets/sounds/scanner.wav');
  #reading: Subscription | undefined;

  constructor() {
    // The video element that the reading needs exists only once the view has been rendered.
    afterNextRender(() => void this.#startScanning());
  }

  protected changeCamera(cameraId: string): void {
    this.state.selectedCamera = cameraId;
    this.#localStore.setItem(LocalKey.SelectedCamera, cameraId).subscribe();
    this.#initScanner(cameraId);
  }

  async #startScanning(): Promise<void> {
    const { state } = this;
    if (!state.cameras?.length || !state.selectedCamera) {
      const remembered = await firstValueFrom(this.#localStore.getItem(LocalKey.SelectedCamera));
      if (remembered) state.selectedCamera = remembered;
      // A failed listing counts as no cameras. The empty list sends the next opening through this
      // lookup again.
      state.cameras = await this.#reader.getCameras().catch(() => []);
      if (!state.cameras.length) return;
      state.selectedCamera ??= state.cameras[0].id;
    }
    // The dialog may have been closed during the awaits above, and then no reading may start.
    if (!this.#destroyRef.destroyed) this.#initScanner(state.selectedCamera);
  }

  #initScanner(cameraId: string): void {
    const started = () => this.isSwitching.set(false);
    // The old reading ends before the new one begins, so two never share the video element.
    this.#reading?.unsubscribe();
    this.isSwitching.set(true);
    this.#reading = this.#reader
      .read(cameraId, this.video().nativeElement, started)
      .pipe(take(1), takeUntilDestroyed(this.#destroyRef))
      .subscribe({
        next: (code) => {
          // A browser may refuse to play sound; the dialog closes with the code all the same.
          this.#beep.play().catch(() => undefined);
          this.dialog.close(code);
        },
        error: started,
      });
  }
}
