import type { TeamMember } from '@contract/boss/teams'

/** How many members have a slice of their own. */
const slices = 3

const percentOf = ({ sales_volume_percentage: part }: TeamMember) => Number.parseFloat(`${part ?? 0}`) || 0
const sum = (members: TeamMember[]) =>
  Math.round(members.reduce((total, member) => total + percentOf(member), 0) * 100) / 100

/** The members with the largest sales, and all others as one. They stand at the end when the smallest come first. */
export function slicesOf(members: TeamMember[], smallestFirst: boolean) {
  const from = smallestFirst ? Math.max(0, members.length - slices) : 0
  const largest = members.slice(from, from + slices)
  const others = members.filter((member) => !largest.includes(member))
  return [
    ...largest.map((member) => ({ name: member.name, value: percentOf(member) })),
    { name: '其他', value: sum(others) },
  ]
}

export const shareText = (member: TeamMember) => `${percentOf(member).toFixed(2)}%`
