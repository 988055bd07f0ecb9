import type { DatabaseSync, SQLInputValue, StatementSync } from 'node:sqlite';
import { openDataFile } from './data-file';

type Parameters = SQLInputValue[];

/** SQLite with prepared statements kept, and with work that waits for a commit. */
export class Database {
  readonly #sqlite: DatabaseSync;
  readonly #statements = new Map<string, StatementSync>();
  #afterCommit: (() => void)[] = [];

  constructor(file: string) {
    this.#sqlite = openDataFile(file);
  }

  run(sql: string, ...parameters: Parameters): void {
    this.#prepare(sql).run(...parameters);
  }

  all<Row>(sql: string, ...parameters: Parameters): Row[] {
    return this.#prepare(sql).all(...parameters) as Row[];
  }

  first<Row>(sql: string, ...parameters: Parameters): Row | undefined {
    return this.#prepare(sql).get(...parameters) as Row | undefined;
  }

  exists(sql: string, ...parameters: Parameters): boolean {
    return this.first(sql, ...parameters) !== undefined;
  }

  /** The single figure of a query such as `SELECT count(*)`; 0 when there is none. */
  number(sql: string, ...parameters: Parameters): number {
    return Object.values(this.first<Record<string, number | null>>(sql, ...parameters) ?? {})[0] ?? 0;
  }

  /** The parsed `body` column of every row that the query selects. */
  bodies<Body>(sql: string, ...parameters: Parameters): Body[] {
    return this.all<{ body: string }>(sql, ...parameters).map((row) => JSON.parse(row.body) as Body);
  }

  tablesWith(column: string): string[] {
    const sql = `SELECT tables.name FROM sqlite_schema tables, pragma_table_info(tables.name) columns
                 WHERE tables.type = 'table' AND columns.name = ?`;
    return this.all<{ name: string }>(sql, column).map(({ name }) => name);
  }

  /** Inserts the row, or replaces the one with the same primary key. */
  put(table: string, row: Record<string, SQLInputValue>): void {
    const columns = Object.keys(row);
    const places = columns.map(() => '?');
    this.run(`REPLACE INTO ${table} (${columns.join()}) VALUES (${places.join()})`, ...Object.values(row));
  }

  /** Everything that `work` writes before it returns is stored, or nothing is. */
  transaction<Result>(work: () => Result): Result {
    this.#afterCommit = [];
    this.#sqlite.exec('BEGIN');
    let result: Result;
    try {
      result = work();
      this.#sqlite.exec('COMMIT');
    } catch (error) {
      if (this.#sqlite.isTransaction) this.#sqlite.exec('ROLLBACK');
      throw error;
    }
    for (const task of this.#afterCommit.splice(0)) task();
    return result;
  }

  /** Runs the task when the open transaction is stored, and never when it is rolled back. */
  afterCommit(task: () => void): void {
    this.#afterCommit.push(task);
  }

  close(): void {
    this.#sqlite.close();
  }

  #prepare(sql: string): StatementSync {
    const statement = this.#statements.get(sql) ?? this.#sqlite.prepare(sql);
    this.#statements.set(sql, statement);
    return statement;
  }
}
