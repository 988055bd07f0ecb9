import { onTestFinished } from 'vitest';
import type { Environment } from '../environments/base-environment';
import { environment } from '../environments/environment';

/** Changes the build's environment until the test ends. */
export function actAsBuild(changes: Partial<Environment>): void {
  const before = { ...environment };
  Object.assign(environment, changes);
  onTestFinished(() => void Object.assign(environment, before));
}
