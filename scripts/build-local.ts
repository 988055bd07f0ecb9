/*
 * Refreshes the local build if needed; a failure exits with 1.
 */
import { ensureLocalBuild } from './local-build';

process.exitCode = (await ensureLocalBuild()) ? 0 : 1;
