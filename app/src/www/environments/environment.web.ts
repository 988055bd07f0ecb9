/*
 * Takes the common values unchanged: production on, no local back-end.
 */
import { type Environment, baseEnvironment } from './base-environment';

export const environment: Environment = baseEnvironment;
