/*
 * Shows partners the cards by which they follow up their customers, and stores what they hand in
 * for them: evaluations of products, screenshots and decisions on health problems. A card names
 * its customer inside its JSON parameters, and that customer is looked up among the caller's own.
 * What is handed in is checked first and then written with the caller's id and the server's time;
 * such calls answer null.
 */
import {
  followUpLimits,
  type FollowUpCard,
  type ProductEvaluation,
  type Script,
} from '../../../contract/customers/followUps'
import type { HealthNote } from '../../../contract/customers/customers'
import { cardTitles, type ProcessingCenterCard } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { fields, needed, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { customerCards, ownCard } from '../messages/cardLists'
import { customers } from './customers'
import { scripts } from './scripts'

/** What partners hand in for their cards. */
schema('cardRecords', [
  `CREATE TABLE product_evaluations (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    product_id TEXT NOT NULL,
    product_name TEXT NOT NULL,
    evaluation_score INTEGER NOT NULL,
    product_review INTEGER NOT NULL,
    product_review_desc TEXT NOT NULL,
    image_url TEXT NOT NULL
  ) STRICT;
  CREATE TABLE promotion_screenshots (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    card_id TEXT NOT NULL REFERENCES processing_cards (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    description TEXT NOT NULL,
    file_path TEXT NOT NULL
  ) STRICT;
  CREATE TABLE health_reviews (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    is_agree INTEGER NOT NULL
  ) STRICT`,
])

/**
 * Missing parameters count as an empty object, and so do those that can't be read. One malformed
 * card therefore loses its customer but doesn't fail the whole list.
 */
function parametersOf({ interface_parameter_transmission: given }: ProcessingCenterCard) {
  try {
    return fields(JSON.parse(given || '{}'))
  } catch {
    return {}
  }
}

/** Whose card it is; somebody who has left the partner is named no more. */
function withCustomer(caller: Caller, card: ProcessingCenterCard): FollowUpCard {
  const id = text(parametersOf(card).customer_id)
  // `mine` holds the caller's customers, so an id that belongs to somebody else finds nothing. The
  // card is still told, with its customer fields empty.
  const [customer] = id ? customers.of(caller).all('SELECT * FROM mine WHERE id = ?', id) : []
  const notes = JSON.parse(customer?.health ?? '[]') as HealthNote[]
  return {
    ...card,
    customer_id: customer?.id ?? '',
    zor_customer_avatar: customer?.avatar ?? '',
    zor_customer_name: customer?.name ?? '',
    zor_customer_phone_star: customer?.phone_star ?? '',
    zor_customer_phone: customer?.phone ?? '',
    zor_customer_health_list: notes.map((note) => note.health_issues),
  }
}

endpoint('GET /task_processing_center/query_today_need_track_customer_list', { for: 'user' }, (caller, sent) => {
  // The list searches by `word`, while the app sends `search_content`. Anything other than
  // `history` asks for the cards of the day.
  const found = customerCards(caller, { ...sent, word: sent.search_content }, sent.task_center_type === 'history')
  return { ...found, records: found.records.map((card) => withCustomer(caller, card)) }
})

endpoint('GET /language/query_node_data_trigger_id', { for: 'user' }, (_caller, sent): Record<string, Script[]> =>
  scripts(text(sent.trigger_id)),
)

/**
 * Shared by both calls that take a picture; each of them sends one of the two fields.
 */
const pictures = { image_url: 4000, file_path: 4000 }

endpoint(
  'POST /product_evaluation_record/save_product_evaluation_record',
  { for: 'user', long: { ...pictures, ...followUpLimits } },
  (caller, sent) => {
    const [score, review] = [whole(sent.evaluation_score), whole(sent.product_review)]
    // Scores run from 1 to 5 and reviews from 1 to 4, both ends included, so a score of 0 or 6 is
    // refused.
    if (score < 1 || score > 5) refuse('请选择本次购买评价', 400)
    if (review < 1 || review > 4) refuse('请选择产品评价', 400)
    // Built before the insert, so a missing picture is refused with nothing written. `satisfies`
    // holds the fields to the contract, apart from the card's id, which isn't stored.
    const evaluation = {
      product_id: text(sent.product_id),
      product_name: text(sent.product_name),
      evaluation_score: score,
      product_review: review,
      product_review_desc: text(sent.product_review_desc),
      image_url: needed(sent.image_url, '请上传微信聊天截图', 400),
    } satisfies Omit<ProductEvaluation, 'task_processing_center_id'>
    db.insert('product_evaluations', { id: newId(), user_id: caller.id, create_time: now(), ...evaluation })
    return null
  },
)

endpoint(
  'POST /promotion_screenshot_record/save_promotion_screenshot_record',
  { for: 'user', long: { ...pictures, ...followUpLimits } },
  (caller, sent) => {
    // Comes first, so that nobody hands in a screenshot for a card of somebody else. The record
    // then takes its id from the card that was found.
    const card = ownCard(caller, sent.id)
    db.insert('promotion_screenshots', {
      id: newId(),
      user_id: caller.id,
      card_id: card.id,
      create_time: now(),
      description: text(sent.description),
      file_path: needed(sent.file_path, '请上传微信聊天截图', 400),
    })
    return null
  },
)

/** Only whoever has been asked by a card decides, and only once. */
endpoint('POST /tarvoPartner/public/odd/notifyShipment', { for: 'user', long: { content: 1000 } }, (caller, sent) => {
  const id = needed(sent.unique_id, '这条健康问题没有编号，无法审核。', 400)
  // The card must be the caller's, still open and about this very problem. `json_valid` is there
  // because `json_extract` fails on text that isn't JSON. The id has to stand in the parameters as
  // a string, since SQLite doesn't take a number and a text for equal. Deciding doesn't close the
  // card here, so a repeated call can pass this check again.
  const asked = db.one(
    `SELECT 1 FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND title = '${cardTitles.healthReview}'
     AND json_valid(interface_parameter_transmission)
     AND json_extract(interface_parameter_transmission, '$.unique_id') = ?`,
    caller.id,
    id,
  )
  if (!asked) refuse('这条健康问题不需要您审核。', 400)
  // Looked up by the problem alone, so a decision by another user who was asked is found too.
  const made = db.one<{ user_id: string; is_agree: number }>(
    'SELECT user_id, is_agree FROM health_reviews WHERE id = ?',
    id,
  )
  // Whoever has not heard the answer decides the same again.
  if (made?.user_id === caller.id && !!made.is_agree === (sent.is_agree === true)) return null
  // Reached when somebody else has decided, or when the caller now wants the opposite: after a no,
  // a second no answers null above, while a yes is refused here.
  if (made) refuse(`这条健康问题已经审核${made.is_agree ? '通过' : '为不通过'}，不能再更改。`, 400)
  // Nothing but a literal `true` agrees; a missing value or the text `true` is stored as a no. The
  // problem's id is the primary key, so there can't be two decisions about it.
  db.insert('health_reviews', { id, user_id: caller.id, create_time: now(), is_agree: sent.is_agree === true })
  return null
})
