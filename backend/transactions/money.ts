/** Rounds to cents, halves away from zero, as the till does. */
export function toCents(value: number): number {
  return (Math.sign(value) * Math.round(Number((Math.abs(value) * 100).toPrecision(15)))) / 100 || 0;
}

export function sum(values: number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
