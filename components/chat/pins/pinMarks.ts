/** How many marks stand for so many pins, and which one is lit: the newest pin lights the lowest. */
export function pinMarks(count: number, position: number): { marks: number; lit: number } {
  const marks = Math.min(count, 4);
  const fromOldest = count - 1 - position;
  return { marks, lit: count <= 4 ? fromOldest : Math.round((fromOldest / (count - 1)) * 3) };
}
