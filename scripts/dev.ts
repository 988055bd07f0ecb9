import { spawn } from 'node:child_process';
import { run } from './run';

// The interface's development server passes API calls on to this port: see dev-proxy.mjs.
const backend = spawn(process.execPath, ['--watch', '--import', 'tsx', 'backend/main.ts'], {
  env: { ...process.env, PORT: process.env.API_PORT ?? '4201' },
  stdio: 'inherit',
});
process.exitCode = (await run('ng serve')) ? 0 : 1;
backend.kill();
