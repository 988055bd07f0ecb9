import { newGuid } from '@core/utilities/guid';
import { Entity } from '../entity';

/** A saved choice of what to do with each transaction that is selected or scanned. */
export class SelectNActionPreset extends Entity {
  override Controller = 'Stores';
  PresetId = newGuid();
  Name?: string;
  MarkPaid?: boolean;
  MarkDone?: boolean;
  MarkCollected?: boolean;
  SetExtraField?: boolean;
  /** Empty when it is chosen for each transaction. */
  SelectedPaymentMethod = '';
  SelectedExtraField?: string;
  ExtraFieldValue?: string;
  PlayFeedbackSounds?: boolean;
  ExecuteAutomatedActions?: boolean;
  AutomatedActions?: string[];
}
