import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import type { CompanyLine } from './company-line';

/** The owner at work in the store that the input names, or else in the first. */
export type ControlContext = StoreContext & { line: CompanyLine };
export type Control = (context: ControlContext, input: unknown) => Promise<unknown>;

/** Like a route, a control has its input checked and runs in one database transaction. */
export function control<Shape extends z.ZodRawShape>(
  shape: Shape,
  run: (context: ControlContext, input: z.output<z.ZodObject<Shape>>) => unknown,
): Control {
  const schema = z.object(shape);
  return async (context, input) => {
    const checked = await schema.parseAsync(input);
    return context.db.transaction(() => run(context, checked));
  };
}
