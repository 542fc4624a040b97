/** The former list if the next one holds the same in the same order, so that whoever shows it has nothing to do. */
export const sameList = <Item>(
  former: readonly Item[] | undefined,
  next: readonly Item[],
): readonly Item[] =>
  former?.length === next.length && former.every((item, index) => item === next[index]) ? former : next
