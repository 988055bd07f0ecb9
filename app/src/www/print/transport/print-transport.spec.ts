/*
 * Follows print jobs and drawer requests through PrintTransport to the three places they can go:
 * the desktop shell, the plug-ins of the mobile host, and a browser window. Which one is used
 * depends on a global that a test stubs before it prints; with neither global present the job goes
 * to the browser. The desktop tests also carry on through the dialogs for a missing printer up to
 * the stored record. The last test lays out a printed page at real paper widths and measures it.
 */
import { TestBed } from '@angular/core/testing';
import { DESKTOP_HOST_GLOBAL, type DesktopRequest } from '@core/desktop/desktop-channel';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { rowWithAmount } from '@core/utilities/fixed-width';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { ModelFactory } from '@model/model-factory';
import { closureTableText } from '@model/register/closure-table';
import { ActionType } from '@model/templates/action-type';
import type { PrintLine } from '@model/templates/print-line';
import { PrinterType } from '@model/templates/printer-type';
import { filled } from '@model/entity';
import { signInTestSession } from '@www/testing/test-session';
import { of } from 'rxjs';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { PrintTransport } from './print-transport';
import { printDocument } from './web-print';

/**
 * The two names differ on purpose: the display name is the one expected in requests and in stored
 * records.
 */
const PRINTERS = [{ name: 'front_queue', displayName: 'Front counter' }];

/**
 * Signs in and puts a store, a register and a role into the state. `role` is the very object that
 * the state holds, so a test can withdraw the drawer right later on. The template points to 'Old',
 * a printer that is not in PRINTERS.
 */
async function openTill() {
  const { backend, loaded } = await signInTestSession();
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const store = filled(factory.createStore(), loaded.Store);
  // A register of its own, apart from the entry in store.Registers, so a test can tell whether a
  // save has reached both.
  const currentRegister = filled(factory.createRegister(), store.Registers[0]);
  const role = { canOpenDrawer: true };
  Object.assign(state, { Store: store, currentRegister, currentStoreUser: { Role: role } });

  const template = Object.assign(store.PrintTemplates[0], { PrinterName: 'Old', PrinterInterface: 0 });
  const lines = (...drafts: Partial<PrintLine>[]) => drafts.map((draft) => filled(factory.createPrintLine(), draft));
  const toasts = TestBed.inject(ToastProvider);
  const [toast, toastError] = [vi.spyOn(toasts, 'toast'), vi.spyOn(toasts, 'toastError')];
  return { backend, state, role, template, lines, toast, toastError, transport: TestBed.inject(PrintTransport) };
}

// A host global or fake clock left behind would send the next test down the wrong path or stop its
// timers, even after a failure half-way.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('on the desktop', () => {
  // Replies are handed out in order, one per request. When they run out the answer is true, which
  // counts as success.
  function shellAnswers(...replies: unknown[]) {
    const sendSync = vi.fn((_request: DesktopRequest) => replies.shift() ?? true);
    vi.stubGlobal(DESKTOP_HOST_GLOBAL, { sendSync });
    return sendSync;
  }

  /** Chooses the other printer, and holds the clock from the moment at which it is tried. */
  async function tryOtherPrinter(shell: ReturnType<typeof shellAnswers>, button: string) {
    // Replaces the answer to the next request alone, which is the try itself. Until then the
    // dialog needs real time to load and open. The clock is faked before the reply is returned, so
    // the four-second timer that follows it is already under control. Faking the interval
    // functions is enough, because RxJS timers run on setInterval, and setTimeout goes on working
    // for everything else.
    const tried = new Promise<void>((resolve) =>
      shell.mockImplementationOnce(() => {
        vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
        resolve();
        return true;
      }),
    );
    await page.getByRole('button', { name: button }).click();
    await tried;
  }

  // Moving the clock is not enough: the tick lets Angular render what the timer has changed before
  // the text is read.
  function pass(milliseconds: number): string {
    vi.advanceTimersByTime(milliseconds);
    TestBed.tick();
    return document.body.innerText;
  }

  // The word 'error' counts in upper or lower case and anywhere in the text. An empty list is a
  // failure too, whereas a list with printers in it opens the choice of another printer.
  it.each([
    ['Error: connect ECONNREFUSED', 1],
    ['an ERROR occurred', 1],
    [[], 1],
    ['Print done', 0],
    [true, 0],
  ])('tells the user of the reply %j if it is a failure', async (reply, toasts) => {
    const { transport, template, toastError } = await openTill();
    shellAnswers(reply);
    transport.print([], template);

    expect(toastError.mock.calls).toEqual(Array(toasts).fill(['Error trying to print from "Old" printer.']));
  });

  it('offers another printer, asks after four seconds and stores the choice in the template', async () => {
    const { backend, state, transport, template, lines, toast } = await openTill();
    const shell = shellAnswers(PRINTERS);
    transport.print(lines({ Text: 'Hello' }), template);
    await expect.element(page.getByText('Printer "Old" not found')).toBeVisible();

    await tryOtherPrinter(shell, 'Try printer');
    // Request 0 went to 'Old' and was answered with the list of printers. Request 1 is the retry,
    // with the same lines under the chosen display name.
    expect(shell.mock.calls[1][0].payload).toMatchObject([
      'Front counter',
      [{ Text: 'Hello' }],
      0,
      { poundMode: 0 },
      0,
    ]);
    // Checks both sides of the limit: still silent at 3999 ms, asked at 4000 ms. The template
    // keeps its old printer until the user says yes.
    expect(pass(3999)).not.toContain('Did it print?');
    expect(pass(1)).toContain('Did it print?');
    expect(template.PrinterName).toBe('Old');

    vi.useRealTimers();
    await page.getByRole('button', { name: 'Yes, update "Print template"' }).click();
    await expect.poll(() => toast.mock.calls).toEqual([['Print template updated successfully']]);
    const chosen = { PrinterName: 'Front counter' };
    // The template in memory and the record in the back-end must both have the new name.
    expect([template, await backend.record('PrintTemplates', template.PrintTemplateId)]).toMatchObject([
      chosen,
      chosen,
    ]);
    expect(state.IsBusy).toBe(false);
  });

  it('stores another drawer printer in the register, and in the action that opens the drawer', async () => {
    const { backend, state, transport } = await openTill();
    const action = state.Store?.Actions.find(({ Type }) => Type === ActionType.OPENDRAWER);
    if (!action) throw new Error('The store has no such action.');
    // The action has to name the missing printer, since actions with another name are not changed.
    action.ActionExtraData.PrinterName = 'Old';
    const shell = shellAnswers(PRINTERS);
    transport.openDrawer('Old', 0);
    await tryOtherPrinter(shell, 'Open drawer');
    expect(shell).toHaveBeenLastCalledWith({ name: 'openDrawer', payload: ['Front counter', 0] });

    pass(4000);
    vi.useRealTimers();
    await page.getByRole('button', { name: 'Yes, update "Register settings"' }).click();
    const chosen = { CashDrawerConnectedToPrinter: 'Front counter' };
    await expect.poll(() => state.currentRegister).toMatchObject(chosen);
    expect(await backend.record('Registers', state.currentRegister?.RegisterId ?? '')).toMatchObject(chosen);
    // The settings page saves from the store's entry, and would otherwise bring the old printer back.
    expect(state.Store?.Registers[0]).toMatchObject(chosen);
    // Polled, because the actions are saved after the register and may not be finished when the
    // register already is.
    await expect.poll(() => action.ActionExtraData.PrinterName).toBe('Front counter');
    expect((await backend.record('Actions', action.ActionId))['ExtraData']).toContain('"PrinterName":"Front counter"');
  });

  it('does not report a printer as stored while offline', async () => {
    const { transport, template, toast, toastError } = await openTill();
    const shell = shellAnswers(PRINTERS);
    transport.print([], template);
    await tryOtherPrinter(shell, 'Try printer');
    pass(4000);
    vi.useRealTimers();
    // The connection goes away after the try, so that the save alone fails. The user sees the
    // error, no success message follows, and the template still says 'Old'.
    vi.spyOn(TestBed.inject(ConnectionStatusProvider), 'IsOnline', 'get').mockReturnValue(false);
    await page.getByRole('button', { name: 'Yes, update "Print template"' }).click();

    await expect.poll(() => toastError.mock.calls).toEqual([[expect.stringContaining('Could not save')]]);
    expect([template.PrinterName, toast.mock.calls]).toEqual(['Old', []]);
  });

  it('drops the question when another reply comes first', async () => {
    const { transport, template } = await openTill();
    const shell = shellAnswers(PRINTERS);
    transport.print([], template);
    await tryOtherPrinter(shell, 'Try printer');
    // By now the replies are used up, so this print gets true. That reply cancels the question
    // still waiting from the first try, and four seconds later nothing is asked.
    transport.print([], template);

    expect(pass(4000)).not.toContain('Did it print?');
  });

  it('keeps the drawer shut, silently, for a role without the right', async () => {
    const { transport, role, toastError } = await openTill();
    const shell = shellAnswers();
    role.canOpenDrawer = false;
    transport.openDrawer('Old', 0);

    expect([shell.mock.calls, toastError.mock.calls]).toEqual([[], []]);
  });
});

// Three print calls lead to two plug-in calls, as the Star type has none here. `slice(2)` skips
// the success and error callbacks, which cordova.exec takes before the service, the action and the
// arguments.
it('uses the plug-in of the printer type in the mobile host, if it has one', async () => {
  const { transport, template, lines } = await openTill();
  const exec = vi.fn();
  vi.stubGlobal('cordova', { exec });
  for (const type of [PrinterType.Epson_Thermal, PrinterType.Star_Thermal, PrinterType.Bixolon_SRP275_Impact]) {
    template.PrinterType = type;
    transport.print(lines({ Text: 'Hello' }), template);
  }
  transport.openDrawer('Front', 2);

  expect(exec.mock.calls.map((call: unknown[]) => call.slice(2))).toMatchObject([
    ['EpsonPrinter', 'print', ['Old', [{ Text: 'Hello' }]]],
    ['BixolonPrinter', 'print', ['Old', [{ Text: 'Hello' }]]],
    ['EpsonPrinter', 'openDrawer', ['Front']],
  ]);
});

// The window must still be open while the work runs, and close afterwards because nothing was
// printed in it. In the loop each host is stubbed by itself; neither may open a window, so the
// totals stay at one.
it('opens a window at a press in a browser alone, and closes it when nothing is printed', async () => {
  const { transport } = await openTill();
  const opened = document.body.appendChild(document.createElement('iframe')).contentWindow as Window;
  const close = vi.spyOn(opened, 'close').mockReturnValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(opened);
  await transport.atPress(() => Promise.resolve(expect(close).not.toHaveBeenCalled()));
  for (const host of ['cordova', DESKTOP_HOST_GLOBAL]) {
    vi.stubGlobal(host, {});
    await transport.atPress(() => Promise.resolve());
    vi.unstubAllGlobals();
  }
  expect([open.mock.calls.length, close.mock.calls.length]).toEqual([1, 1]);
});

it('prints escaped text through a window on the web, and points to the app once', async () => {
  const { state, transport, template, lines, toastError } = await openTill();
  vi.spyOn(TestBed.inject(UtilitiesProvider), 'getAppDownloadUrl').mockReturnValue(of('https://get.example/'));
  const printWindow = document.body.appendChild(document.createElement('iframe')).contentWindow as Window;
  const print = vi.spyOn(printWindow, 'print').mockReturnValue();
  // Just the first call gets a window. The second print finds none, so `print` runs once, and the
  // notification about the desktop version must not appear a second time either.
  vi.spyOn(window, 'open').mockReturnValueOnce(printWindow).mockReturnValue(null);

  // Covers what HTML would otherwise alter: markup has to show as text, two spaces must stay two,
  // and \r\n has to become a single line break. The barcode text 'W7,W8' is split at the comma
  // into two images.
  const heading = { Text: '<b>Al</b>  &\r\nCo', Alignment: 1, FontWidth: 10, Underline: 1 };
  transport.print(lines(heading, { Text: 'W7,W8', BarcodeHeight: 40 }), template);
  transport.print([], template);
  transport.openDrawer('Front', 0);

  await expect.poll(() => print.mock.calls).toHaveLength(1);
  const [text, barcodes] = printWindow.document.querySelectorAll<HTMLElement>('#print-section > div > div');
  expect(text.innerText).toBe('<b>Al</b>  &\nCo');
  expect(text.style).toMatchObject({ textAlign: 'center', textDecoration: 'underline' });
  expect(printWindow.getComputedStyle(text).fontSize).toBe('28px');
  expect(barcodes.querySelectorAll('img')).toHaveLength(2);
  expect(toastError).toHaveBeenCalledWith('Cannot connect to the cash drawer connected to printer: Front');
  expect(state.notifications).toMatchObject([{ Header: 'Use desktop version to print' }]);
  expect(state.notifications[0].Copy).toContain('href="https://get.example/"');
});

it('leaves the window of a print on an iPad to its user, but not in a kiosk', async () => {
  const { state, transport, template } = await openTill();
  // An iPad can present itself as a Macintosh, so the touch points make the difference: 5 for the
  // iPad, 0 for the Mac. The kiosk case is the same iPad with the header hidden.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)');
  const touchPoints = vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
  const printIn = async (opened: Window) => {
    const [print, close] = [vi.spyOn(opened, 'print').mockReturnValue(), vi.spyOn(opened, 'close').mockReturnValue()];
    vi.spyOn(window, 'open').mockReturnValueOnce(opened);
    transport.print([], template);
    await expect.poll(() => print.mock.calls).toHaveLength(1);
    return close;
  };
  const openFrame = () => document.body.appendChild(document.createElement('iframe')).contentWindow as Window;

  const onIPad = await printIn(openFrame());
  state.showHeader = false;
  const inKiosk = await printIn(openFrame());
  state.showHeader = true;
  touchPoints.mockReturnValue(0);
  const onMac = await printIn(openFrame());
  // The iPad's window was printed first and is checked last. Once the two later windows have
  // closed, it has had more time than they had, so its staying open is no accident of timing.
  await expect.poll(() => [inKiosk, onMac].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect(onIPad).not.toHaveBeenCalled();
});

it.each([58, 80, 110])('keeps notes, prices and barcodes of a browser print on paper of %i mm', async (millimetres) => {
  const { template, lines } = await openTill();
  const browser = cdp() as { send(command: string, settings: object): Promise<void> };
  // Applies the print rules of the style sheet to the frame without really printing. The setting
  // belongs to the whole browser page, so it is reset when the test ends.
  await browser.send('Emulation.setEmulatedMedia', { media: 'print' });
  onTestFinished(() => browser.send('Emulation.setEmulatedMedia', { media: '' }));
  const paper = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => paper.remove());
  paper.style.cssText = `width: ${millimetres}mm; border: 0`;

  const note = 'Red wine on the left cuff, please treat it before washing, and sew the loose button on';
  // Four kinds of width: a short row of 42 columns, one with a long note, 90 letters without a
  // place to break, and the closure table with no amounts.
  const texts = [
    rowWithAmount('Shirt', '$6.50', 42),
    rowWithAmount(`Coat\r\n-${note}`, '$24.00', 42),
    'W'.repeat(90),
    closureTableText([], { name: '', amounts: [] }),
  ];
  const sheet = paper.contentDocument as Document;
  const barcode = { Text: '1', BarcodeHeight: 40 };
  sheet.write(printDocument(lines(...texts.map((Text) => ({ Text })), barcode), template));
  sheet.close();

  // Measures from the last occurrence of the text to the end of its node, which gives the right
  // edge of the amount. Result type 9 asks XPath for the first matching node in document order.
  const edges = ['$6.50', '$24.00', 'W', 'Diff'].map((text) => {
    const node = sheet.evaluate(`//body//text()[contains(., "${text}")]`, sheet, null, 9).singleNodeValue as Text;
    const range = sheet.createRange();
    range.setStart(node, node.data.lastIndexOf(text));
    range.setEnd(node, node.length);
    return range.getBoundingClientRect().right;
  });
  expect(sheet.documentElement.scrollWidth).toBeLessThanOrEqual(paper.clientWidth);
  expect(Math.max(...edges)).toBeLessThanOrEqual(paper.clientWidth);
  // Zero decimals allow a difference below half a pixel, enough for rounding in the layout but not
  // for a shifted column.
  for (const edge of edges) expect(edge, 'every row ends at the same edge').toBeCloseTo(edges[0], 0);
  // A line break between two words becomes the space that the note has there anyway. A break
  // within a word would leave a space inside it, and the note would not be found.
  expect(sheet.body.innerText.replaceAll('\n', ' '), 'no word is cut in two').toContain(note);
});
