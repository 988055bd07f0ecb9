import { Entity } from '../entity';

/** A key with which an outside integration calls the back-end. */
export class ApiKey extends Entity {
  declare ApiKeyId: string;
  declare Name: string;
  Scopes?: string[];
  ExpiresAt?: string | null;
  LastUsedAtUtc?: string | null;
  RevokedAtUtc?: string | null;
}

/** A trusted device, as the account service lists it. */
export class RefreshToken extends Entity {
  override Controller = 'JWT';
  declare RefreshTokenId: string;
  DeviceId?: string;
  DeviceName?: string;
  LoginDateTime?: string;
}
