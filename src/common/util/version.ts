const numbersOf = (version: string) => version.split('.').map((part) => parseInt(part) || 0)

/** 1 when the first version is the newer one, -1 when it is the older, 0 when they are equal. */
export function compareVersions(first: string, second: string) {
  const [a, b] = [numbersOf(first), numbersOf(second)]
  for (let part = 0; part < Math.max(a.length, b.length); part++) {
    const difference = (a[part] ?? 0) - (b[part] ?? 0)
    if (difference) return Math.sign(difference)
  }
  return 0
}
