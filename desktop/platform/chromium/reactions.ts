/** A list of reactions to one event. */
export function createReactions<Args extends unknown[] = [], Answer = void>() {
  const reactions: ((...args: Args) => Answer)[] = [];
  return {
    add: (reaction: (...args: Args) => Answer): void => void reactions.push(reaction),
    run: (...args: Args): Answer[] => reactions.map((reaction) => reaction(...args)),
  };
}
