// The backend hands out at most 1,000 rows a request, and an address holds some hundred ids.
const PAGE = 1000;
const SLICE = 100;

interface Page<Row> {
  data: Row[] | null;
  error: { message: string } | null;
}

/** Every row of a read, page after page. With an error, `data` holds what came before it. */
export async function readPages<Row>(
  read: (from: number, to: number) => PromiseLike<Page<Row>>,
  most = Number.POSITIVE_INFINITY,
): Promise<{ data: Row[]; error: { message: string } | null }> {
  const rows: Row[] = [];
  for (let from = 0; from < most; from += PAGE) {
    const { data, error } = await read(from, from + PAGE - 1);
    if (error || !data) return { data: rows, error };
    rows.push(...data);
    if (data.length < PAGE) break;
  }
  return { data: rows, error: null };
}

/** A long list of ids in pieces that fit into one request. */
export function slices<Item>(items: readonly Item[], size = SLICE): Item[][] {
  const parts: Item[][] = [];
  for (let from = 0; from < items.length; from += size) parts.push(items.slice(from, from + size));
  return parts;
}
