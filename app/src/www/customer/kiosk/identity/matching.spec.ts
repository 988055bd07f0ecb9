/*
 * Checks the two matching functions against tables of cases. The first table pins down which
 * refusal, if any, each rule gives for each outcome of phone and e-mail. The second checks which
 * of three customers remain.
 */
import { expect, it } from 'vitest';
import { type Matching, mismatchOf, pickCustomers } from './matching';

/**
 * The `andor` of the first three has no effect, since `mismatchOf` reads it only when both
 * channels are on.
 */
const RULES = {
  nothing: { matchByPhone: false, matchByEmail: false, andor: 'and' },
  phone: { matchByPhone: true, matchByEmail: false, andor: 'or' },
  email: { matchByPhone: false, matchByEmail: true, andor: 'and' },
  and: { matchByPhone: true, matchByEmail: true, andor: 'and' },
  or: { matchByPhone: true, matchByEmail: true, andor: 'or' },
} satisfies Record<string, Matching>;

it.each([
  ['nothing', false, false, undefined],
  ['phone', false, true, 'Phone'],
  ['phone', true, false, undefined],
  ['email', true, false, 'Email'],
  ['and', true, false, 'Phone or Email'],
  ['and', true, true, undefined],
  ['or', false, true, undefined],
  ['or', false, false, 'Phone and Email'],
] as const)('matching by %s, with phone %s and e-mail %s, refuses: %s', (rules, phone, email, refused) => {
  // Where `refused` is undefined the message is too, so one assertion covers acceptance and
  // refusal.
  const message = refused && `${refused} does not match the our records`;
  const customer = { PhoneNums: [phone ? '111' : '222'], Email: email ? 'ann@x.io' : '' };
  expect(mismatchOf(RULES[rules], { phone: '111', email: 'ann@x.io' }, customer)?.message).toBe(message);
});

// In the first row 111 is Ann's and the address is Bob's. Nobody has both, so "and" leaves nobody.
it.each([
  ['and', '111', 'bob@x.io', []],
  ['and', '333', 'bob@x.io', ['Bob']],
  ['or', '999', 'bob@x.io', ['Bob']],
  ['or', '222', '', ['Bob', 'Cleo']],
  ['phone', '222', '', ['Bob', 'Cleo']],
] as const)('by %s, with %s and "%s", may check in: %j', (rules, phone, email, names) => {
  const found = [
    { name: 'Ann', Email: '', PhoneNums: ['111'] },
    { name: 'Bob', Email: 'bob@x.io', PhoneNums: ['222', '333'] },
    { name: 'Cleo', Email: '', PhoneNums: ['222'] },
  ];
  expect(pickCustomers(RULES[rules], { phone, email }, found).map(({ name }) => name)).toEqual(names);
});
