/*
 * Sends a print job to the operating system's spooler through a child process: lp, or PowerShell
 * on Windows. The job's bytes travel over standard input in both cases, while the queue's name
 * goes as a separate argument to lp and as an environment variable to PowerShell. The promise
 * settles when the child ends, so success means that the spooler took the job, not that paper came
 * out.
 */
import { execFile } from 'node:child_process';

/** Node cannot reach the Windows spooler, so PowerShell calls winspool.drv. The queue's name comes as data. */
const WINDOWS_SCRIPT = `
$ErrorActionPreference = 'Stop'
Add-Type -TypeDefinition @'
using System;
using System.ComponentModel;
using System.IO;
using System.Runtime.InteropServices;
public static class RawJob {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  struct Document { public string Name, OutputFile, DataType; }
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinter(IntPtr printer, int level, ref Document document);
  [DllImport("winspool.drv", SetLastError = true)] static extern bool StartPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);
  [DllImport("winspool.drv", SetLastError = true)] static extern bool EndPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", SetLastError = true)] static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.drv")] static extern bool ClosePrinter(IntPtr printer);
  static void Check(bool done) { if (!done) throw new Win32Exception(); }
  public static void Send(string queue) {
    var input = new MemoryStream();
    Console.OpenStandardInput().CopyTo(input);
    var bytes = input.ToArray();
    var document = new Document { Name = "Receipt", DataType = "RAW" };
    IntPtr printer;
    int written;
    Check(OpenPrinter(queue, out printer, IntPtr.Zero));
    try {
      Check(StartDocPrinter(printer, 1, ref document) != 0);
      Check(StartPagePrinter(printer));
      Check(WritePrinter(printer, bytes, bytes.Length, out written) && written == bytes.Length);
      Check(EndPagePrinter(printer));
      Check(EndDocPrinter(printer));
    } finally { ClosePrinter(printer); }
  }
}
'@
[RawJob]::Send($env:PRINT_QUEUE)
`;

function spoolCommand(queue: string): [program: string, args: string[]] {
  if (process.platform !== 'win32') return ['lp', ['-d', queue, '-o', 'raw']];
  // EncodedCommand expects base64 over UTF-16LE text. In this form the script's quotes and line
  // breaks need no escaping on the command line.
  const script = Buffer.from(WINDOWS_SCRIPT, 'utf16le').toString('base64');
  // With the input format None, PowerShell leaves standard input alone, and Send can read the
  // job's bytes from it.
  return ['powershell.exe', ['-NoProfile', '-NonInteractive', '-InputFormat', 'None', '-EncodedCommand', script]];
}

/** Hands raw bytes to a queue of the system's spooler. No command shell ever sees the queue's name. */
export function spool(queue: string, bytes: Uint8Array, timeoutMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const [program, args] = spoolCommand(queue);
    // The Windows script reads the name from PRINT_QUEUE; lp already has it among its arguments.
    // The rest of the environment is kept because the program is looked up on its PATH.
    const env = { ...process.env, PRINT_QUEUE: queue };
    // SIGKILL cannot be caught or ignored, so a hanging child does end at the time limit.
    const options = { env, timeout: timeoutMs, killSignal: 'SIGKILL', windowsHide: true } as const;
    const child = execFile(program, args, options, (error, _output, complaint) => {
      // The killed flag is set when execFile ended the child itself, as it does at the timeout.
      // Otherwise the child's error output is the message, or Node's own message if that output is
      // blank.
      if (!error) resolve();
      else if (error.killed) reject(new Error('The print spooler did not answer in time.'));
      else reject(new Error(complaint.trim() || error.message));
    });
    // A spooler that refuses the job stops reading; its exit says why.
    child.stdin?.on('error', () => undefined).end(bytes);
  });
}
