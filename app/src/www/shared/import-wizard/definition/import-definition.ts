import type { Observable } from 'rxjs';

/** The mapping of a field that takes no column. */
export const NOT_IMPORTED = -1;
/** Begins a mapping that puts the rest of its text into the field for every row. */
export const CONST_PREFIX = 'const:';

/** For each field key: a column index, `NOT_IMPORTED` or a constant. */
export type ImportMapping = Record<string, number | string>;

/** One row's trimmed texts by field key. A blank cell has no key, unless its field `tellsBlanks`. */
export type ImportCells = Partial<Record<string, string>>;

export type ImportProgress = (done: number, total: number) => void;

export interface ImportColumn {
  index: number;
  header: string;
}

export interface ImportField {
  key: string;
  label: string;
  /** Further headers that map to the field by themselves. */
  aliases?: string[];
  /** A "date" brings up the choice of format, a "number" arrives as `numberIn` reads it, and an "id" is only looked up. */
  type?: 'date' | 'number' | 'boolean' | 'id';
  /** A number that stands alone: "owes 25" is no credit of 25. */
  isBare?: boolean;
  /** Must be mapped. */
  required?: boolean;
  /** While it is mapped, a row that leaves it blank cannot be imported. */
  requiredCell?: boolean;
  /** A cell that was left blank differs from a column that is not there. */
  tellsBlanks?: boolean;
  /** Stands under "More fields". */
  advanced?: boolean;
  /** Neighbours of one group form a section under its name. */
  group?: string;
  /** Constants offered for all rows. */
  options?: string[];
}

/** One row of the preview. */
export interface ImportRecord<Model = unknown> {
  /** There on every record without an `errorReason`. */
  model?: Model;
  cells: ImportCells;
  /** The row cannot be imported. */
  errorReason?: string;
  /** Any warning; the row starts unticked. */
  duplicateReason?: string;
  infoReason?: string;
  /** Each is told once above the preview, with the number of its rows. */
  cautions?: string[];
  selected: boolean;
}

const UNANSWERED =
  'The connection was lost before the import was finished. Nothing is wrong with your file: please check the connection and import it again.';

/** An upload that fails with this got no answer, so nothing need be wrong with the file. The wizard shows its message. */
export class ImportUnanswered extends Error {
  constructor(message = UNANSWERED) {
    super(message);
  }
}

/** Tells the wizard what a file's rows mean and where they go. */
export interface ImportDefinition<Model = unknown> {
  title: string;
  /** In lower case, as it stands within a sentence. */
  entityNamePlural: string;
  sampleUrl?: string;
  maxFileSizeBytes?: number;
  /** The wizard reorders this very list when a field of a reorderable group is dragged. */
  fields: ImportField[];
  reorderableGroups?: string[];
  /** Gives an objection, if there is one. Asked only while every required field is mapped. */
  validateMapping?(mappedKeys: ReadonlySet<string>): string | null | undefined;
  /** May change the mapping in place. */
  afterAutoMap?(mapping: ImportMapping, columns: readonly ImportColumn[]): void;
  buildRecords(rows: ImportCells[], dateFormat: string): Promise<ImportRecord<Model>[]>;
  /** Emits once when everything is imported, or fails. */
  importRecords(models: Model[], onProgress: ImportProgress): Observable<unknown>;
  afterImport?(): void;
}
