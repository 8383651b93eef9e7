// Whether the user has really written the recovery phrase down: three of its words, at places of our choice.

const QUESTION_COUNT = 3;

/** Places counted from 1, in ascending order. */
export function pickPositions(wordCount: number): number[] {
  const positions = new Set<number>();
  while (positions.size < Math.min(QUESTION_COUNT, wordCount)) {
    positions.add(1 + Math.floor(Math.random() * wordCount));
  }
  return [...positions].sort((a, b) => a - b);
}

export const isWordAt = (entry: string, words: readonly string[], position: number): boolean =>
  entry.trim().toLowerCase() === words[position - 1]?.toLowerCase();
