/*
 * Covers the time limit of a send that connects but cannot finish.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { sendOverTcp } from './tcp';

it('gives up on a printer that takes the connection and not the job', async () => {
  const server = createServer({ pauseOnConnect: true }, (socket) => socket.unref()).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const address = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The server's socket stays paused and reads nothing, so the write cannot complete and only the
  // 200 ms timer can settle the promise.
  const moreThanTheBuffersHold = new Uint8Array(64_000_000);

  await expect(sendOverTcp(address, moreThanTheBuffersHold, 200)).rejects.toThrow('did not answer in time');
});
