/*
 * Makes sure the interface is built before any journey runs, and stops the run when the build
 * fails.
 */
import { ensureLocalBuild } from '../scripts/local-build';

export default async function buildInterface(): Promise<void> {
  if (!(await ensureLocalBuild())) throw new Error('The interface does not build.');
}
