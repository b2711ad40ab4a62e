/*
 * Brings the demands of a merchant into a fixed shape with known fields, and into the JSON texts
 * that are stored. `requirementsOf` gives each part to a builder of its own, which copies field by
 * field; a part without its essential fields becomes undefined. `asTexts` then turns undefined and
 * empty lists alike into ''. Unknown choices fall back to a default and surplus steps are cut off,
 * without a refusal.
 */
import { firstLimits, taskLimits } from '../../../contract/tasks/checks'
import type {
  AnnouncementRequirements,
  DistributionRequirements,
  FeedbackStep,
  PromotionRequirements,
} from '../../../contract/tasks/steps'
import type { TaskRequirements } from '../../../contract/tasks/tasks'
import { fields, list, text, whole } from '../../core/read'

/** What a merchant demands, as it may be stored: whatever else was sent is left out. */

/** How long the texts of a task may be, by the name of their field. Both versions come by the same requests. */
export const longTexts = {
  ...firstLimits,
  overview: Math.max(taskLimits.overview, firstLimits.overview),
  src: 500,
  attachments: 500,
  thumbUrl: 500,
  share_link: 6000,
  settlement_amount_json: 1000,
  publication_json: 4000,
  material_attachment_url: 5000,
}

const most = { steps: 10, feedbackSteps: 5 }
/**
 * The first value is the default, so the order of the list matters: from [0, 1, 2], a sent 2 gives
 * 2 and a sent 7 gives 0.
 */
const oneOf = <const Value>(values: readonly Value[], value: unknown) =>
  values.find((one) => one === whole(value)) ?? values[0]!

/**
 * Blank steps go before the list is cut, so they don't use up places: of twelve steps with three
 * blank ones, nine remain. `inputStatus` and `examineStatus` start at fixed values, whatever was
 * sent for them.
 */
const stepsOf = (sent: unknown, longest: number): FeedbackStep[] =>
  list(sent)
    .map(fields)
    .filter(({ content }) => text(content).trim())
    .slice(0, longest)
    .map((step) => ({
      content: text(step.content),
      src: text(step.src),
      inputStatus: false,
      feedbackType: oneOf([0, 1, 2], step.feedbackType),
      examineSelect: oneOf([0, 1], step.examineSelect),
      examineStatus: 0,
    }))

/** The last step is reviewed together with the whole work, so it is no gate of its own. */
const withoutLastGate = (steps: FeedbackStep[]) =>
  steps.map((step, at) => (at === steps.length - 1 ? { ...step, examineSelect: 0 as const } : step))

/**
 * Keeps "nothing chosen" apart from the first place in a list, which is 0.
 */
const place = (sent: unknown) => (text(sent) === '' ? '' : whole(sent))

function promotionOf(sent: unknown): PromotionRequirements | undefined {
  const { commodity, commodity_id, commodity_index, attachments, thumbUrl, fileSuffix } = fields(sent)
  // Goods without attachments, or attachments without goods, count as no promotion at all.
  if (!text(commodity_id) || !text(attachments)) return
  return {
    commodity: text(commodity),
    commodity_id: text(commodity_id),
    commodity_index: place(commodity_index),
    attachments: text(attachments),
    thumbUrl: text(thumbUrl),
    fileSuffix: text(fileSuffix),
  }
}

function distributionOf(sent: unknown): DistributionRequirements | undefined {
  const { platform, platform_index, store_name, distribution_goods, product_link } = fields(sent)
  // Only the platform is essential; the other texts may be empty.
  if (!text(platform)) return
  return {
    platform: text(platform),
    platform_index: whole(platform_index),
    store_name: text(store_name),
    distribution_goods: text(distribution_goods),
    product_link: text(product_link),
  }
}

/** Without goods the first and the last way of making the work say nothing. */
function announcementOf(sent: unknown): AnnouncementRequirements | undefined {
  const { manufacture, manufacture_index, commodity, commodity_id, commodity_index, product_link } = fields(sent)
  // An unknown index counts as 0, and so needs goods like 0 and 2 do.
  const way = oneOf([0, 1, 2], manufacture_index)
  if (!text(manufacture) || (way !== 1 && !text(commodity_id))) return
  // Way 1 has no goods, so whatever was sent about them is emptied. Way 0 keeps the goods and
  // their place in the list; way 2 keeps the goods, but not the place. The product link stays in
  // all three.
  return {
    manufacture: text(manufacture),
    manufacture_index: way,
    commodity: way === 1 ? '' : text(commodity),
    commodity_id: way === 1 ? '' : text(commodity_id),
    commodity_index: way === 0 ? place(commodity_index) : '',
    product_link: text(product_link),
  }
}

/**
 * The feedback steps are cut before the last gate is taken away. Of six sent steps five remain,
 * and the fifth is the one without a gate. The field names, odd spelling included, are the keys of
 * `TaskRequirements` and must match them.
 */
export const requirementsOf = (sent: {
  readonly [Field in keyof TaskRequirements]?: unknown
}): Partial<TaskRequirements> => ({
  task_requirements_content: stepsOf(sent.task_requirements_content, most.steps),
  feedback_requirements_content: withoutLastGate(stepsOf(sent.feedback_requirements_content, most.feedbackSteps)),
  promotion_requirements_content: promotionOf(sent.promotion_requirements_content),
  distribution_platform_content: distributionOf(sent.distribution_platform_content),
  announcement_requires_conrtent: announcementOf(sent.announcement_requires_conrtent),
})

/** As the table holds them and the wire carries them back. */
export const asTexts = (requirements: Partial<TaskRequirements>): Record<keyof TaskRequirements, string> => {
  const textOf = (field: keyof TaskRequirements) => {
    const value = requirements[field]
    // An empty list is truthy, so it needs a test of its own; otherwise '[]' would be stored
    // instead of ''.
    return !value || (Array.isArray(value) && !value.length) ? '' : JSON.stringify(value)
  }
  // All five fields are present in the result, so a demand that is gone becomes '' and isn't just
  // missing.
  return {
    task_requirements_content: textOf('task_requirements_content'),
    feedback_requirements_content: textOf('feedback_requirements_content'),
    promotion_requirements_content: textOf('promotion_requirements_content'),
    distribution_platform_content: textOf('distribution_platform_content'),
    announcement_requires_conrtent: textOf('announcement_requires_conrtent'),
  }
}
