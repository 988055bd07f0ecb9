/*
 * Starts one back-end for the browser tests, hands them its address and stops it when they end.
 */
import type { TestProject } from 'vitest/node';
import type {} from '../app/src/www/testing/provided-context.d.ts';
import { spawnBackend } from './backend-process.ts';

export default async function startBackendForBrowserTests(project: TestProject) {
  const backend = await spawnBackend();
  project.provide('backendUrl', backend.url);
  return () => backend.stop();
}
