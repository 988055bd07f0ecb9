import { Injectable } from '@angular/core';
import type { RelayMethod } from '../desktop/desktop-channel';
import { mobileHost, type NativePlugins, type NativeRequest, type NativeResponse } from './mobile-host';

export type PrinterPlugin = 'EpsonPrinter' | 'BixolonPrinter';

export interface SharedFile {
  /** Inside the cache directory; missing folders are made. */
  path: string;
  content: { text: string } | { base64: string };
  title: string;
  dialogTitle: string;
  /** Offers the file's address as the shared link too. */
  alsoAsLink?: boolean;
}

function plugin<Name extends keyof NativePlugins>(name: Name): NativePlugins[Name] {
  const found = mobileHost.Capacitor?.Plugins[name];
  if (!found) throw new Error(`The ${name} plug-in is not installed.`);
  return found;
}

function callPrinter(name: PrinterPlugin, action: string, args: unknown[]): Promise<unknown> {
  return new Promise((resolve, reject) => {
    if (!mobileHost.cordova?.exec) throw new Error(`The ${name} plug-in is not installed.`);
    mobileHost.cordova.exec(resolve, reject, name, action, args);
  });
}

/** What the interface asks of the mobile host. Every operation rejects when its plug-in is missing or fails. */
@Injectable({ providedIn: 'root' })
export class MobilePlugins {
  /** The plug-in renders the lines itself. */
  print(printerPlugin: PrinterPlugin, printerName: string, lines: object[]): Promise<unknown> {
    return callPrinter(printerPlugin, 'print', [printerName, lines]);
  }

  openDrawer(printerName: string): Promise<unknown> {
    return callPrinter('EpsonPrinter', 'openDrawer', [printerName]);
  }

  /** Writes the file to the cache and opens the share sheet on it. */
  async shareFile({ path, content, title, dialogTitle, alsoAsLink }: SharedFile): Promise<void> {
    const file = { path, directory: 'CACHE' } as const;
    const data = 'text' in content ? ({ data: content.text, encoding: 'utf8' } as const) : { data: content.base64 };
    await plugin('Filesystem').writeFile({ ...file, ...data, recursive: true });
    const { uri } = await plugin('Filesystem').getUri(file);
    await plugin('Share').share({ title, dialogTitle, files: [uri], ...(alsoAsLink && { url: uri }) });
  }

  /** Native HTTP is not bound by the page's origin. */
  async request(method: RelayMethod, request: NativeRequest): Promise<NativeResponse> {
    return plugin('CapacitorHttp')[method.toLowerCase() as Lowercase<RelayMethod>](request);
  }
}
