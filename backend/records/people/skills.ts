/*
 * Keeps the catalogue of skills and who is certified in which, and gives out certificates for
 * money or for a free one from the user's profile. Both ways pass `uncertified` first and end in
 * `certify`. The paid way passes it twice, when the order is made and again when it is paid, since
 * another certificate may have come in between.
 */
import type { UserSkill } from '../../../contract/people/memberships'
import { centsOf } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { whenPaid, type Payment } from '../money/payments'

/** Skills that the platform certifies, and who has which. */
schema('skills', [
  `CREATE TABLE skills (
    id TEXT PRIMARY KEY,
    skill_name TEXT NOT NULL UNIQUE,
    opening_price TEXT NOT NULL,
    opened_url TEXT NOT NULL,
    unopened_url TEXT NOT NULL,
    skill_image_url TEXT NOT NULL
  ) STRICT;
  CREATE TABLE certified_skills (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    skill_id TEXT NOT NULL REFERENCES skills (id) ON DELETE CASCADE,
    skill_level INTEGER NOT NULL DEFAULT 1,
    create_time TEXT NOT NULL,
    PRIMARY KEY (user_id, skill_id)
  ) STRICT, WITHOUT ROWID`,
])

/**
 * The user stands in the ON clause, not in WHERE, so skills without a certificate stay in the
 * result, with level 0. With three skills and one certified at level 2, the lists hold one and two
 * entries.
 */
export function skillsOf(userId: string) {
  const skills = db.all<UserSkill>(
    `SELECT skills.*, coalesce(skill_level, 0) AS skill_level
     FROM skills LEFT JOIN certified_skills ON skill_id = id AND user_id = ? ORDER BY id`,
    userId,
  )
  return {
    certifiedSkills: skills.filter(({ skill_level }) => skill_level > 0),
    uncertifiedSkills: skills.filter(({ skill_level }) => !skill_level),
  }
}

/**
 * Returns the whole row, so that callers take name and price from the database and not from the
 * request.
 */
function uncertified(userId: string, skillId: unknown) {
  const { certifiedSkills, uncertifiedSkills } = skillsOf(userId)
  const isThis = ({ id }: UserSkill) => id === text(skillId)
  if (certifiedSkills.some(isThis)) refuse('您已认证过该技能，请勿重复认证。')
  return uncertifiedSkills.find(isThis) ?? refuse('该技能暂不支持认证。')
}

/**
 * The primary key allows one certificate for each user and skill, so a duplicate fails in the
 * database. Going through `uncertified` first gives a readable refusal instead.
 */
export const certify = (user_id: string, skill_id: string, skill_level = 1) =>
  db.insert('certified_skills', { user_id, skill_id, skill_level, create_time: now() })

/** A second order that is paid as well is refused, so the provider keeps nobody's money for nothing. */
const orderCertificate = whenPaid('skill', ({ payerId, about }: Payment<{ skill: string }>) =>
  certify(payerId, uncertified(payerId, about.skill).id),
)

endpoint('POST /userSkill/certificationSkill', { for: 'user' }, (caller, sent) => {
  const { id, skill_name, opening_price } = uncertified(caller.id, sent.skill_id)
  const cents = centsOf(opening_price)
  // The amount sent is only compared, never charged: whoever saw an old price has to choose again.
  if (centsOf(sent.payment_amount) !== cents) refuse('认证价格已更新，请返回重新选择。')
  return orderCertificate(caller, {
    subject: `${skill_name}技能认证`,
    cents,
    payType: sent.payType,
    about: { skill: id },
  })
})

/**
 * This goes into the SQL text as a column name, so it must stay a constant.
 */
const freeOnes = 'number_free_certification_skills'

/** One comes with a membership that somebody buys. */
export const giveFreeCertificate = (staffId: string) =>
  db.run(`UPDATE staff SET ${freeOnes} = ${freeOnes} + 1 WHERE id = ?`, staffId)

endpoint('POST /userSkill/giftSkill', { for: 'user' }, (caller, sent) => {
  const { id, skill_name } = uncertified(caller.id, sent.skill_id)
  // Condition and subtraction are one statement, so the number cannot fall below zero. With 1 left
  // a row changes and 0 remain; the next time no row changes and the request is refused.
  // `uncertified` runs before it, so a skill already held costs nothing.
  const used = db.run(`UPDATE staff SET ${freeOnes} = ${freeOnes} - 1 WHERE id = ? AND ${freeOnes} > 0`, caller.staffId)
  if (!used) refuse('您的免费认证次数已用完。')
  certify(caller.id, id)
  return answer(null, { message: `${skill_name}技能认证成功！` })
})
