/*
 * Lets staff move an influencer's UID from the agent who holds it to the one who really works with
 * them. The holder's cooperation is ended first, then the new agent's entry is updated or created,
 * and finally both are notified.
 */
import { expertSources } from '../../../contract/distribution/experts'
import { isAccountUid } from '../../../contract/distribution/platforms'
import { messageKinds } from '../../../contract/messages'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { operator } from '../../core/operator'
import { text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { notifyUser } from '../messages/notifications'
import { needUser } from '../people/users'
import { addToBook, endCooperation, entryOf, holderOf } from './experts'

const tell = (user: string, title: string, content: string) =>
  notifyUser(user, {
    kind: messageKinds.user,
    title,
    content,
    door: ['看我的达人', 'expert'],
    card: { profile_picture: '/static/images/distribution/commission.png' },
  })

/** UIDs are public, so the first to type one isn't always the one who works with the influencer. */
operator(
  'POST influencers/uids/UID',
  'Staff have found out which agent really works with an influencer; the other’s cooperation ends: {"platform": 1, "agent": "13800000004"}. Where this agent has typed the influencer’s account in another way, "account" is what they have typed.',
  (sent) => {
    const agent = needUser(sent.agent)
    const holder = holderOf(whole(sent.platform), text(sent.UID)) ?? refuse('Nobody has this UID on this platform.')
    if (holder.user_id === agent.id) refuse('This agent has it already.')
    const { platform, uid, daren_account, talent_nickname, profile_id } = holder
    const account = text(sent.account)
    // Without "account" the new agent's entry is sought under the account that the holder had
    // typed.
    const known = entryOf(agent, platform, account || daren_account)
    // An account given by staff must match an entry, or a typing error would quietly create a
    // second one. Without it, a missing entry is normal and one is added below.
    if (account && !known) refuse('This agent works with nobody who has this account.')
    endCooperation({ id: holder.user_id, staffId: '' }, holder)

    // Where the account is the UID, the form takes the one from the other.
    if (known)
      db.update('experts', known.id, { uid, release_date: null, ...(isAccountUid(platform) && { daren_account }) })
    else {
      // Carries over the holder's details and profile, but the cooperation starts today.
      const entry = { platform, uid, daren_account, talent_nickname, profile_id, source: expertSources.byHand }
      addToBook(agent, { ...entry, starting_date_cooperation: today() })
    }
    tell(agent.id, `达人“${talent_nickname}”已转由您合作`, '客服已核实，该达人的UID已转到您的【我的达人】中。')
    tell(
      holder.user_id,
      `与达人“${talent_nickname}”的合作已终止`,
      '客服核实后，该达人的UID已转给实际合作的商务。如有异议请联系客服。',
    )
  },
)
