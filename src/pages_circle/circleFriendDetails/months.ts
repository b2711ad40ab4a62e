/** What has a time, by its month, the latest month first. */
export function byMonth<Item extends { create_time?: string }>(items: readonly Item[]) {
  const months = new Map<string, Item[]>()
  for (const item of items) {
    const month = item.create_time?.slice(0, 7)
    if (month) months.set(month, [...(months.get(month) ?? []), item])
  }
  return [...months].map(([month, list]) => ({ month, list })).sort((a, b) => b.month.localeCompare(a.month))
}
