/** The ways to reach a printer, in the order of the values of `PrinterInterface`, each with its name field. */
export function printerInterfaces(localPrinterExample: string) {
  return [
    { name: 'USB / Serial / Local', label: 'Printer name', hint: `i.e. ${localPrinterExample}` },
    {
      name: 'Network / Shared',
      label: 'Network / Shared name',
      hint: String.raw`i.e. \\computername\PrinterShareName`,
    },
    { name: 'Ethernet', label: 'IP Address', hint: 'i.e. 192.168.1.30' },
  ];
}
