import 'vitest';

declare module 'vitest' {
  interface ProvidedContext {
    /** Address of the local back-end that runs beside the browser tests, with its test controls on. */
    backendUrl: string;
  }
}
