import { talentStates } from '../../../contract/boss/teams'
import { cooperation } from '../../../contract/distribution/experts'
import { linkStates } from '../../../contract/distribution/links'
import { schema } from '../../core/schema'
// Their tables have to be there.
import '../boss/teams'
import '../distribution/links'
import '../stores/distributors'
import '../stores/store'
import './users'

const left = "(SELECT id FROM users WHERE phone LIKE '已注销%')"
const { review, rejected, inForce, ended } = linkStates

/**
 * Accounts used to close without their teams, influencers and stores. Nobody could leave such a team or work with such
 * an influencer any more, and what they sold was paid to nobody.
 */
schema('formerClosings', [
  `DELETE FROM boss_talents WHERE leader_id IN ${left};
  DELETE FROM boss_teams WHERE leader_id IN ${left};
  UPDATE boss_talents SET state = ${talentStates.removed}, departure_time_from_team = datetime('now', '+8 hours')
    WHERE state = ${talentStates.joined} AND talent_id IN ${left};
  DELETE FROM boss_talents WHERE state <> ${talentStates.removed} AND talent_id IN ${left};
  DELETE FROM boss_requests WHERE leader_id IN ${left} OR talent_id IN ${left};

  UPDATE expert_links SET is_ratio_effective = ${ended}, proportional_expiration_time = datetime('now', '+8 hours')
    WHERE is_ratio_effective = ${inForce} AND user_id IN ${left};
  DELETE FROM expert_links WHERE is_ratio_effective IN (${review}, ${rejected}) AND user_id IN ${left};
  UPDATE experts SET collaboration_status = ${cooperation.ended}, termination_date_cooperation = date('now', '+8 hours'), release_date = NULL
    WHERE collaboration_status = ${cooperation.running} AND user_id IN ${left};

  DELETE FROM store_distributors WHERE user_id IN ${left};
  DELETE FROM stores WHERE user_id IN ${left}`,
])
