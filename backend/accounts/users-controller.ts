import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { optionalText } from '../storage/fields';
import { users } from '../stores/store-records';

const user = z.looseObject({ UserId: z.string(), PreferencesJson: optionalText });

export const userRoutes = [
  // Of a user, the client changes only the preferences.
  route('PUT Jwt/:id', { body: user }, (context, { body }) => {
    const stored = users.find(context, body.UserId);
    if (!stored) throw new Refusal('The user no longer exists.');
    return users.update(context, stored, { PreferencesJson: body.PreferencesJson });
  }),
];
