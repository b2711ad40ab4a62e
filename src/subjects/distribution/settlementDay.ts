/** Commissions are paid a month after their half-month has begun: "2027-1-16" for one that began on 16 December. */
export function settlementDay(start: string) {
  const [year = 0, month = 0, day = 0] = start.split('-').map(Number)
  return month === 12 ? `${year + 1}-1-${day}` : `${year}-${month + 1}-${day}`
}
