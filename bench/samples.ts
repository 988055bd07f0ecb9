/**
 * Takes measurements strictly one after another, and picks the median and p95 from them.
 */
export type Samples = number[];

export async function sample(count: number, take: (index: number) => Promise<number>): Promise<Samples> {
  const samples: Samples = [];
  for (let index = 0; index < count; index++) samples.push(await take(index));
  return samples;
}

/** By nearest rank, so always a value that was measured. */
function percentile(samples: Samples, share: number): number {
  // Of 40 samples, p95 is the 38th smallest; of 10, the largest. The median of 4 is the 2nd.
  return samples.toSorted((a, b) => a - b)[Math.ceil(samples.length * share) - 1];
}

export const median = (samples: Samples) => percentile(samples, 0.5);
export const p95 = (samples: Samples) => percentile(samples, 0.95);
