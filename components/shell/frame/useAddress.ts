import { useGlobalSearchParams, usePathname } from 'expo-router';

/** The address in view with its query, as a link would name it. */
export function useAddress(): string {
  const path = usePathname();
  const { 'not-found': _missing, ...query } = useGlobalSearchParams<Record<string, string>>();
  const text = new URLSearchParams(query).toString();
  return text ? `${path}?${text}` : path;
}
