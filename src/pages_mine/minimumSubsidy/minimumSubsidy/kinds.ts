import type {
  SubsidyDetails,
  SubsidyIndicatorProgress,
  SubsidyKind,
  SubsidyMemberProgress,
} from '@contract/partners/subsidy'

/** What an answer holds for each kind that it may be of. */
export interface Shown {
  indicators: SubsidyIndicatorProgress[]
  completed: SubsidyMemberProgress[]
  unfinished: SubsidyMemberProgress[]
  target: number
}

/** Three shapes stand under one name, and the kind that was asked for tells which it is. */
export function readInfo(kind: SubsidyKind, details?: SubsidyDetails): Shown {
  const info = details?.indicator_info
  if (kind === 'customer_subsidy') {
    return { indicators: Array.isArray(info) ? info : [], completed: [], unfinished: [], target: 0 }
  }
  const {
    completed = [],
    unfinished = [],
    target_performance = 0,
  } = { ...(Array.isArray(info) ? {} : info) } as {
    [Field in 'completed' | 'unfinished']?: SubsidyMemberProgress[]
  } & { target_performance?: number }
  return { indicators: [], completed, unfinished, target: target_performance }
}
