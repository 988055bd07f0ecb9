/*
 * Starts the back-end as a process: it reads the settings from the environment, creates the server
 * on its data file, seeds the demo if asked, and then listens. A failure on the way ends in one
 * readable line and exit code 1.
 */
import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { describeDemo, seedDemoOnce } from './demo/demo';
import { showMessages } from './messaging/shown-messages';
import { createServer } from './server';
import { readSettings } from './server-settings';

async function start(): Promise<void> {
  const settings = readSettings(process.env);
  mkdirSync(dirname(settings.DATA_FILE), { recursive: true });
  const { app, services } = await createServer({
    dataFile: settings.DATA_FILE,
    staticDir: settings.STATIC_DIR,
    interfaceUrl: settings.INTERFACE_URL,
    testControls: settings.TEST_CONTROLS,
  });
  // Seeded before listening, so that no request meets a half-filled demo.
  if (settings.SEED_DEMO) await seedDemoOnce(services, settings.DEMO_PASSWORD);

  await app.listen({ port: settings.PORT, host: settings.HOST });
  if (!settings.INTERFACE_URL) {
    const address = services.publicUrl();
    console.log(`Vendaro is running at ${address}`);
    if (settings.SEED_DEMO) console.log(describeDemo(address, settings.DEMO_PASSWORD));
    if (!settings.TEST_CONTROLS) console.log('The mails and texts that would be sent are printed here.');
  }
  if (!settings.TEST_CONTROLS) showMessages((text) => console.log(`\n${text}`));

  // Each handler works once: repeating the same signal during a slow close ends the process at
  // once, as Node does by default.
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => void app.close());
}

try {
  await start();
} catch (error) {
  // Node's listen errors carry the port, which the message names.
  const { code, message, port } = error as NodeJS.ErrnoException & { port?: number };
  console.error(
    code === 'EADDRINUSE'
      ? `Port ${port} is in use. Stop what is using it, or choose another with PORT.`
      : `The back-end cannot start: ${message}`,
  );
  process.exit(1);
}
