import { expect, it } from 'vitest';
import { type Matching, mismatchOf, pickCustomer } from './matching';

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
  const message = refused && `${refused} does not match the our records`;
  expect(mismatchOf(RULES[rules], { phone, email })?.message).toBe(message);
});

it.each([
  ['and', '111', 'bob@x.io', undefined],
  ['and', '333', 'bob@x.io', 'Bob'],
  ['or', '999', 'bob@x.io', 'Bob'],
  ['or', '222', '', 'Bob'],
  ['phone', '111', '', 'Ann'],
] as const)('by %s, %s and "%s" check in: %s', (rules, phone, email, name) => {
  const found = [
    { name: 'Ann', Email: '', PhoneNums: ['111'] },
    { name: 'Bob', Email: 'bob@x.io', PhoneNums: ['222', '333'] },
  ];
  expect(pickCustomer(RULES[rules], { phone, email }, found)?.name).toBe(name);
});
