import { inject, Injectable } from '@angular/core';
import { MobilePlugins, type SharedFile } from '@core/device/mobile-plugins';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { environment } from '@www/environments/environment';
import { csvText, type ExportCell, type ExportTable, type NumberColumns } from './csv-text';

const BYTE_ORDER_MARK = '\uFEFF';
const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
const TOAST_MS = 5000;
const DOWNLOAD_GRACE_MS = 60_000;
const BASE64_SLICE = 32_768;

export type ExportFormat = 'csv' | 'excel';

/** Hands tables to the user as files: a download, or the share sheet on the mobile host. Names have no extension. */
@Injectable({ providedIn: 'root' })
export class FileExportProvider {
  readonly #mobile = inject(MobilePlugins);
  readonly #toasts = inject(ToastProvider);

  exportData(format: ExportFormat, table: ExportTable, name: string): void {
    if (format === 'csv') this.exportDataToCsv(table, name);
    else this.exportDataToExcel(table, name);
  }

  /** @param numbers only for a list that our own import reads */
  exportDataToCsv(table: ExportTable, name: string, numbers?: NumberColumns): void {
    this.exportToCsv(csvText(table, numbers), name);
  }

  exportDataToExcel(table: ExportTable, name: string, numbers?: NumberColumns): void {
    this.exportToExcel(
      table.map((row) => row.map((cell) => this.prepareExcelColumn(cell))),
      name,
      numbers,
    );
  }

  /** The text is taken as it is: build its cells with `csvCell`. */
  exportToCsv(csv: string, name: string): void {
    const text = csv.startsWith(BYTE_ORDER_MARK) ? csv : BYTE_ORDER_MARK + csv;
    if (!environment.isMobileApp) return download(text, 'text/csv;charset=utf-8', `${name}.csv`);
    this.#share(name, 'csv', { content: { text }, dialogTitle: 'Share CSV', alsoAsLink: true }).catch(
      (error: unknown) => this.#report('CSV export error:', error, 'Could not save CSV on device.'),
    );
  }

  /** Takes a table, or HTML that holds one, with its cell texts escaped. */
  exportToExcel(source: ExportTable | string, name: string, numbers?: NumberColumns): void {
    const table = typeof source === 'string' ? this.htmlTableToAoA(source) : source;
    this.#deliverWorkbook(table, name, numbers).catch((error: unknown) =>
      this.#report('Export to Excel failed:', error, 'Could not save the Excel file.'),
    );
  }

  htmlTableToAoA(html: string | null | undefined): string[][] {
    // A parsed document is inert: it loads no picture and runs no handler.
    const table = new DOMParser().parseFromString(html?.trim() ?? '', 'text/html').querySelector('table');
    return Array.from(table?.querySelectorAll('tr') ?? [], (row) =>
      Array.from(row.querySelectorAll('th, td'), (cell) => cell.textContent),
    );
  }

  prepareExcelColumn(cell: ExportCell): ExportCell {
    return cell || '';
  }

  async #deliverWorkbook(table: ExportTable, name: string, numbers?: NumberColumns): Promise<void> {
    const { writeWorkbook } = await import('./workbook');
    const file = await writeWorkbook(table, numbers);
    if (!environment.isMobileApp) return download(file, XLSX_TYPE, `${name}.xlsx`);
    await this.#share(name, 'xlsx', { content: { base64: await toBase64(file) }, dialogTitle: 'Share Excel' });
  }

  #share(name: string, extension: string, file: Omit<SharedFile, 'path' | 'title'>): Promise<void> {
    // The name may hold a price book's or a customer's, and must not choose the folder.
    const path = `exports/${name.replace(/[/\\]/g, '_')}-${Date.now()}.${extension}`;
    return this.#mobile.shareFile({ ...file, path, title: `${name}.${extension}` });
  }

  #report(caption: string, error: unknown, message: string): void {
    console.error(caption, error);
    this.#toasts.toast(message, '', TOAST_MS);
  }
}

function download(content: BlobPart, type: string, fileName: string): void {
  const href = URL.createObjectURL(new Blob([content], { type }));
  Object.assign(document.createElement('a'), { href, download: fileName }).click();
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_GRACE_MS);
}

async function toBase64(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  let binary = '';
  for (let start = 0; start < bytes.length; start += BASE64_SLICE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + BASE64_SLICE));
  }
  return btoa(binary);
}
