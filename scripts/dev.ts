import { spawn } from 'node:child_process';
import { describeDemo } from '@backend/demo/demo';
import { readSettings } from '@backend/server-settings';
import { run } from './run';

// `ng serve` takes the same variable.
const INTERFACE = `http://localhost:${process.env.PORT ?? 4200}`;

// The interface's development server passes API calls on to this port: see dev-proxy.mjs.
const backend = spawn(process.execPath, ['--watch', '--watch-preserve-output', '--import', 'tsx', 'backend/main.ts'], {
  env: { ...process.env, PORT: process.env.API_PORT ?? '4201', INTERFACE_URL: INTERFACE },
  stdio: 'inherit',
});
const { SEED_DEMO, DEMO_PASSWORD } = readSettings(process.env);
// Here, because the back-end starts again with each change.
if (SEED_DEMO) console.log(`${describeDemo(INTERFACE, DEMO_PASSWORD)}\n`);
process.exitCode = (await run('ng serve')) ? 0 : 1;
backend.kill();
