/*
 * Serves the local build from the back-end, building it first if needed.
 */
import { ensureLocalBuild, LOCAL_BUILD } from './local-build';

if (!(await ensureLocalBuild())) process.exit(1);

process.env.STATIC_DIR ??= LOCAL_BUILD;
await import('@backend/main');
