import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Tells the layouts page that its editor has saved. */
@Injectable()
export class LayoutSettingsService {
  readonly onSaved = new Subject<void>();
}
