import { Call } from './calls';
import { ReferenceTables } from './reference-tables';

type Row = (...args: never[]) => Call | undefined;

/** Turns each row of a table into a method that sends its call. */
export function withCalls<Table extends Record<string, Row>>(table: Table) {
  class Calls extends ReferenceTables {}
  for (const [name, row] of Object.entries(table)) {
    const method = function (this: Calls, ...args: never[]) {
      this.send(row(...args));
    };
    Object.assign(Calls.prototype, { [name]: method });
  }
  return Calls as new () => ReferenceTables & {
    [Name in keyof Table]: (...args: Parameters<Table[Name]>) => void;
  };
}
