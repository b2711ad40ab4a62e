import { schema } from '../../core/schema'
// Their tables have to be there.
import '../boss/teams'
import '../distribution/links'
import '../stores/distributors'
import '../stores/store'
import './users'

/**
 * Accounts used to close without their teams, influencers and stores. Nobody could leave such a team or work with such
 * an influencer any more, and what they sold was paid to nobody.
 */
schema('formerClosings', [
  `DELETE FROM boss_talents WHERE leader_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM boss_teams WHERE leader_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  UPDATE boss_talents SET state = 4, departure_time_from_team = datetime('now', '+8 hours')
    WHERE state = 2 AND talent_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM boss_talents WHERE state <> 4 AND talent_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM boss_requests WHERE leader_id IN (SELECT id FROM users WHERE phone LIKE '已注销%') OR talent_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');

  UPDATE expert_links SET is_ratio_effective = 4, proportional_expiration_time = datetime('now', '+8 hours')
    WHERE is_ratio_effective = 2 AND user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM expert_links WHERE is_ratio_effective IN (1, 3) AND user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  UPDATE experts SET collaboration_status = 2, termination_date_cooperation = date('now', '+8 hours'), release_date = NULL
    WHERE collaboration_status = 1 AND user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');

  DELETE FROM store_distributors WHERE user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM stores WHERE user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%')`,
])

// What people had told about themselves used to stay.
schema('2026-12-25 12:36 formerClosings', [
  `DELETE FROM addresses WHERE userid IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM media_accounts WHERE user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM help_requests WHERE userid IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  DELETE FROM posts WHERE user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%');
  UPDATE staff SET gender = NULL, staff_age = NULL, occupation = NULL, region = NULL, hobby = NULL
    WHERE id IN (SELECT staff_id FROM users WHERE phone LIKE '已注销%')`,
])
