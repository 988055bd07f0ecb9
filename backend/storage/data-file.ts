import { DatabaseSync } from 'node:sqlite';
import { SCHEMA } from './schema';

/** Each table's columns, by the table's name. */
function tablesOf(sqlite: DatabaseSync): Map<unknown, unknown> {
  const sql = `SELECT tables.name, group_concat(columns.name ORDER BY columns.cid) AS columns
               FROM sqlite_schema tables, pragma_table_info(tables.name) columns
               WHERE tables.type = 'table' GROUP BY tables.name`;
  return new Map(
    sqlite
      .prepare(sql)
      .all()
      .map((row) => [row['name'], row['columns']]),
  );
}

/** A table that the file lacks counts too: made anew, it would be empty where the stored rows should be indexed. */
function fitsSchema(sqlite: DatabaseSync): boolean {
  const model = new DatabaseSync(':memory:');
  model.exec(SCHEMA);
  const [expected, found] = [tablesOf(model), tablesOf(sqlite)];
  model.close();
  return found.size === 0 || [...expected].every(([table, columns]) => found.get(table) === columns);
}

/** There are no migrations, so a file of another version is refused before anything is written to it. */
export function openDataFile(file: string): DatabaseSync {
  const sqlite = new DatabaseSync(file);
  if (!fitsSchema(sqlite)) {
    sqlite.close();
    throw new Error(`${file} was made by another version. Move it away, or name a new file with DATA_FILE.`);
  }
  // Long lists are read several times quicker from mapped memory.
  sqlite.exec('PRAGMA mmap_size = 2000000000');
  // All tables or none: a first start that is cut short must not leave a file that looks old.
  sqlite.exec(`PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; BEGIN; ${SCHEMA} COMMIT;`);
  return sqlite;
}
