/** One condition of a subscription to row changes, such as `conversation_id=eq.7`. All must hold. */
export interface Condition {
  column: string;
  operator: Operator;
  values: string[];
}

const operators = ['eq', 'neq', 'lt', 'lte', 'gt', 'gte', 'in'] as const;
type Operator = (typeof operators)[number];

/** Splits at commas that stand outside quotes and brackets. */
function splitList(text: string): string[] {
  const parts = text.match(
    /(?:"(?:\\.|[^"\\])*"|\((?:"(?:\\.|[^"\\])*"|[^)"])*\)|[^,"(]|["(])+|(?<=,)(?=,|$)/g,
  );
  return parts ?? [];
}

const unquote = (text: string) => (/^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text);

/** Room for a hundred ids. The time to split a filter grows with the square of its length. */
const longest = 8000;

/** Reads `column=operator.value,…`. Throws on what it doesn't know: following everything would be worse. */
export function parseFilter(filter: string | null | undefined): Condition[] {
  if (filter && filter.length > longest) throw new Error('Error parsing filter params: too long');
  return splitList(filter?.trim() ?? '').map((text) => {
    const [, column, operator, value] = text.match(/^\s*([^=]+)=([a-z]+)\.(.*)$/s) ?? [];
    if (!column || !operators.includes(operator as Operator))
      throw new Error(`Error parsing filter params: ${text}`);
    const inner = operator === 'in' ? value!.match(/^\((.*)\)$/s)?.[1] : value;
    if (inner === undefined) throw new Error(`Error parsing filter params: ${text}`);
    return {
      column,
      operator: operator as Operator,
      values: operator === 'in' ? splitList(inner).map((part) => unquote(part.trim())) : [unquote(inner)],
    };
  });
}

const numbers = new Set(['int2', 'int4', 'int8', 'float4', 'float8', 'numeric', 'oid']);

/** Puts a value of a column into a form that `<` and `===` understand. */
function comparable(type: string, value: unknown): string | number | boolean {
  if (numbers.has(type)) return Number(value);
  if (type === 'bool') return value === true || value === 'true' || value === 't';
  if (type === 'timestamptz' || type === 'timestamp') {
    const text = String(value).replace(' ', 'T');
    const fraction = text.match(/\.(\d+)/)?.[1] ?? '';
    const zoned = type === 'timestamp' || /(Z|[+-]\d\d(:?\d\d)?)$/.test(text) ? text : `${text}Z`;
    const seconds = Date.parse(zoned.replace(/\.\d+/, '').replace(/([+-]\d\d)$/, '$1:00'));
    return seconds * 1000 + Number(fraction.padEnd(6, '0').slice(0, 6));
  }
  if (type === 'uuid') return String(value).toLowerCase();
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** Whether a row fulfils the condition. As in SQL, nothing compares to null, or to a column that is missing. */
export function holds({ column, operator, values }: Condition, type: string, row: Record<string, unknown>) {
  if (row[column] === null || row[column] === undefined) return false;
  const actual = comparable(type, row[column]);
  const wanted = values.map((value) => comparable(type, value));
  const [first] = wanted as [string | number | boolean];
  switch (operator) {
    case 'eq':
      return actual === first;
    case 'neq':
      return actual !== first;
    case 'lt':
      return actual < first;
    case 'lte':
      return actual <= first;
    case 'gt':
      return actual > first;
    case 'gte':
      return actual >= first;
    case 'in':
      return wanted.includes(actual);
  }
}
