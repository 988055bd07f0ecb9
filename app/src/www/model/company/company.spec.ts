/*
 * Checks how a company is built from a row of data and what saving it changes. Each test makes its
 * own world, whose signed-in company comes from the same row. For the save tests, `editedCompany`
 * adds a second, edited company and a spy on `saveOnline`; the reply has to be set on that spy
 * before `saveCompany` is called, and the signed-in company is then compared with the edit.
 */
import { of, throwError } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';

/**
 * Stands in both stores under one `StoreUserId`, so the merged list has a duplicate to drop.
 */
const member = { StoreUserId: 'su', UserId: 'u', RoleId: 'r' };
const company = {
  Name: 'Before',
  Users: [{ UserId: 'u', DisplayName: 'Ann' }],
  Roles: [{ RoleId: 'r', Name: 'Owner' }],
  Stores: [
    { StoreId: 'a', StoreUsers: [member] },
    { StoreId: 'b', StoreUsers: [member] },
  ],
  ExtraFields: [{ Target: 1 }],
  PinnedFields: json([{ Type: 'contact', Name: 'Email' }]),
};

function editedCompany() {
  const world = entityWorld({ company });
  // A separate object from the signed-in company, so an edit can reach `state.Company` only
  // through a save that succeeded.
  const edited = filled(world.factory.createCompany(), world.company);
  edited.Name = 'After';
  edited.CustomerAppSettings.EnableBooking = false;
  return { ...world, edited, save: vi.spyOn(world.storage, 'saveOnline') };
}

describe('Company', () => {
  it('lists each store user once, with role and user resolved', () => {
    expect(entityWorld({ company }).company).toMatchObject({
      StoreUsers: [{ Role: { Name: 'Owner' }, User: { DisplayName: 'Ann' } }],
      PinnedFieldsArray: [{ Type: 'contact', Name: 'Email' }],
      hasContactExtraFields: false,
      hasTransactionExtraFields: true,
    });
  });

  it('saves without its collections and refreshes the signed-in company', async () => {
    const { edited, save, state } = editedCompany();
    save.mockReturnValue(of({}));
    expect(await edited.saveCompany()).toBe(true);

    const sent = save.mock.calls[0][1];
    expect(sent).toMatchObject({ Id: 1, Name: 'After' });
    // The keys must be absent, not just empty, because `in` also finds a key that holds an empty
    // list.
    expect(['Users', 'Roles', 'Stores', 'StoreUsers', 'ExtraFields'].filter((key) => key in sent)).toEqual([]);
    expect(state.Company).toMatchObject({
      Name: 'After',
      CustomerAppSettings: { EnableBooking: false },
      Stores: [{}, {}],
    });
  });

  // The null reply ends `saveCompany` at its check of the result, the refusal in its catch block;
  // neither gets as far as copying the settings.
  it.each([
    ['an empty reply', of(null)],
    ['a refusal', throwError(() => 'Refused')],
  ])('leaves the signed-in company as it was after %s', async (_, reply) => {
    const { edited, save, state } = editedCompany();
    save.mockReturnValue(reply);
    expect(await edited.saveCompany()).toBe(false);
    expect([state.Company?.Name, state.IsBusy, edited.Stores.length]).toEqual(['Before', false, 2]);
  });
});
