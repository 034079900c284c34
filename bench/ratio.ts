/** Measures two things in turn, so that a busy machine slows both, and compares their medians. */
export async function ratioOfMedians(one: () => Promise<number>, other: () => Promise<number>, rounds = 9) {
  const ones: number[] = [];
  const others: number[] = [];
  // The first round only warms up.
  for (let round = 0; round <= rounds; round++) {
    const pair = [await one(), await other()] as const;
    if (round === 0) continue;
    ones.push(pair[0]);
    others.push(pair[1]);
  }
  return median(ones) / median(others);
}

function median(numbers: number[]) {
  return numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? Number.NaN;
}
