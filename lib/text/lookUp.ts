/** An entry of a table by a name that somebody else chose: "constructor" finds nothing, like any unknown name. */
export const lookUp = <Value>(table: Readonly<Record<string, Value>>, name: string | null | undefined) =>
  name && Object.hasOwn(table, name) ? table[name] : undefined;
