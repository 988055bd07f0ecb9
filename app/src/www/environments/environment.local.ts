/*
 * Keeps production on while using the back-end that serves the page.
 */
import { type Environment, selfContainedEnvironment } from './base-environment';

export const environment: Environment = selfContainedEnvironment();
