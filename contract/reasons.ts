/** How long anybody may write why they turn something down. */
export const longestReason = 50
/** The same by all the names under which it is sent. */
export const reasonLimits = {
  reason: longestReason,
  remark: longestReason,
  review_remarks: longestReason,
  status_description: longestReason,
} as const
