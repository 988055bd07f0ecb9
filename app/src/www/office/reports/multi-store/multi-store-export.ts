/*
 * Holds the row type, the blank line and the file name that multi-store exports share.
 */
import type { ExportCell } from '@shared/file-export/csv-text';

export type ExportRows = ExportCell[][];

/**
 * One cell with a space, used as a blank line between the parts of an export.
 */
export const SEPARATOR = [' '];

export function fileNameOf(seriesName: string): string {
  return `${seriesName.replace(' ', '_').toLowerCase()}_export`;
}
