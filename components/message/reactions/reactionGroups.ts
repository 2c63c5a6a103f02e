export interface ReactionGroup {
  emoji: string;
  count: number;
  /** One of them is mine. */
  mine: boolean;
  isSuper: boolean;
}

/** Equal reactions together, in the order in which each came first. */
export function reactionGroups(
  reactions: readonly { emoji: string; user_id: string; is_super?: boolean }[],
  me: string,
): ReactionGroup[] {
  const groups = new Map<string, ReactionGroup>();
  for (const { emoji, user_id, is_super } of reactions) {
    const group = groups.get(emoji) ?? { emoji, count: 0, mine: false, isSuper: false };
    group.count++;
    group.mine ||= user_id === me;
    group.isSuper ||= !!is_super;
    groups.set(emoji, group);
  }
  return [...groups.values()];
}
