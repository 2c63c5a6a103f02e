// What an older database answers when it lacks a column, a table or the relation that an embed needs.
const MISSING = ['42703', '42P01', 'PGRST200', 'PGRST204', 'PGRST205'];

/**
 * Whether a query failed only because the database is older than the app. Nothing else may lead to a query
 * with fewer columns: after a dropped connection it would pass defaults off as stored values.
 */
export const isMissingColumn = (error: { code?: string } | null): boolean =>
  MISSING.includes(error?.code ?? '');
