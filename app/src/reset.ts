// The script of the log-out page. It lies beside the interface's pages, so it sees the same session database.
import { LocalKey } from '@core/databases/local-key';
import { Dexie } from 'dexie';

/** The choices made for this machine, such as its register, stay. */
const CREDENTIAL_KEYS = [
  LocalKey.Jwt,
  LocalKey.TokenExpiry,
  LocalKey.CurrentUserId,
  LocalKey.StoreId,
  LocalKey.RedirectPath,
  LocalKey.RefreshToken,
  LocalKey.ResellerUserId,
];

const database = new Dexie('LocalDb');
database.version(5).stores({ Local: 'Key, Value' });
database
  .table('Local')
  .bulkDelete(CREDENTIAL_KEYS)
  .catch((error: unknown) => {
    const failure = `ERROR: ${String(error)}`;
    console.error(failure);
    alert(failure);
  });
