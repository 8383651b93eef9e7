// Checks that the user has really written down the recovery phrase, by asking for three words at random positions.

const QUESTION_COUNT = 3;

/** Positions start at 1 and are in ascending order. */
export function pickPositions(wordCount: number): number[] {
  const positions = new Set<number>();
  while (positions.size < Math.min(QUESTION_COUNT, wordCount)) {
    positions.add(1 + Math.floor(Math.random() * wordCount));
  }
  return [...positions].sort((a, b) => a - b);
}

export const isWordAt = (entry: string, words: readonly string[], position: number): boolean =>
  entry.trim().toLowerCase() === words[position - 1]?.toLowerCase();
