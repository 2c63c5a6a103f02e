interface Named {
  display_name?: string | null;
  username?: string | null;
}

/** What a person is called on screen. `otherwise` stands for somebody without a name, or who is gone. */
export const personName = (person: Named | null | undefined, otherwise = 'Someone'): string =>
  person?.display_name || person?.username || otherwise;
