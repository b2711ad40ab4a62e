import { linkStates, type ExpertLink } from '@contract/distribution/links'

type Reviewed = Pick<ExpertLink, 'is_ratio_effective' | 'expert_link'>

/** How a split of the commission stands, the same wherever one is shown. */
export function linkState({ is_ratio_effective, expert_link }: Reviewed): 'rejected' | 'inForce' | 'review' {
  if (Number(is_ratio_effective) === linkStates.rejected) return 'rejected'
  return expert_link ? 'inForce' : 'review'
}
