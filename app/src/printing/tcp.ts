import { connect, isIP } from 'node:net';

const RAW_PRINTING_PORT = 9100;

function endpoint(address: string): { host: string; port: number } {
  if (isIP(address)) return { host: address, port: RAW_PRINTING_PORT };
  const url = URL.parse(`tcp://${address}`);
  if (!url?.hostname) throw new Error(`"${address}" is not a printer address.`);
  return { host: url.hostname.replace(/^\[|\]$/g, ''), port: Number(url.port || RAW_PRINTING_PORT) };
}

/** Sends raw bytes to a network printer at "host" or "host:port". */
export function sendOverTcp(address: string, bytes: Uint8Array, timeoutMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const socket = connect(endpoint(address.trim()), () => socket.end(bytes));
    // The timer outlives a good send: it also frees the socket of a printer that never hangs up.
    const timer = setTimeout(() => socket.destroy(new Error('The printer did not answer in time.')), timeoutMs);
    socket.once('finish', resolve).on('error', reject);
    socket.once('close', () => {
      clearTimeout(timer);
      reject(new Error('The printer closed the connection.'));
    });
    // Status bytes left unread would turn the close into a reset, which can cut the job short.
    socket.resume();
  });
}
