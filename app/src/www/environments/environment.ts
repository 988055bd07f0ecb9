import { type Environment, selfContainedEnvironment } from './base-environment';

/** Development and unit tests. The other builds swap this file for one of its neighbours. */
export const environment: Environment = { ...selfContainedEnvironment(), production: false };
