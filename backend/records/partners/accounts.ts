import { activations, daysCustomersWait, partnerLevels, type Activation } from '../../../contract/partners/accounts'
import type { Caller } from '../../core/caller'
import { before, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'

/** The month of those who get no subsidy any more. */
export const never = '9999-12'

/**
 * Who is a partner, since when, until when and of which level. Whatever tells of it is worked out from here, so no
 * two screens can differ. The id is that of the staff record.
 */
schema('partners', [
  `CREATE TABLE partners (
    id TEXT PRIMARY KEY REFERENCES staff (id) ON DELETE CASCADE,
    level INTEGER NOT NULL CHECK (level BETWEEN 1 AND 3),
    start_time TEXT NOT NULL,
    end_time TEXT NOT NULL
  ) STRICT`,
  `ALTER TABLE partners ADD COLUMN open_month TEXT NOT NULL DEFAULT '9999-12';
  ALTER TABLE partners ADD COLUMN paid_time TEXT;
  CREATE INDEX partners_by_open_month ON partners (open_month)`,
  `ALTER TABLE partners ADD COLUMN met_month TEXT NOT NULL DEFAULT '';
  ALTER TABLE partners ADD COLUMN freed_time TEXT;
  CREATE INDEX partners_with_customers ON partners (end_time) WHERE freed_time IS NULL`,
])
schema('2026-12-25 13:17 partners', ["ALTER TABLE partners ADD COLUMN checked_end TEXT NOT NULL DEFAULT ''"])

export interface Partner {
  id: string
  level: number
  start_time: string
  end_time: string
  /** The first month whose subsidy hasn't been settled, and when the first one was paid. */
  open_month: string
  paid_time: string | null
  /** The last month whose indicators were all met. */
  met_month: string
  /** When the account had ended for so long that its customers became free for others. */
  freed_time: string | null
  /** The end that came while no subsidy had been paid yet, once it was looked whether the month had been met by then. */
  checked_end: string
}

/** A user as they ask, or anybody else by the id of their staff record. */
type Who = Pick<Caller, 'staffId'>

/** For `whenDue`, which gives the user's id. */
export const isOwnAccount = 'id = (SELECT staff_id FROM users WHERE users.id = ?)'

/** The account, also one that has expired. */
export const partnerAccount = ({ staffId }: Who) => db.one<Partner>('SELECT * FROM partners WHERE id = ?', staffId)

export function activationOf(who: Who): Activation {
  const account = partnerAccount(who)
  if (!account) return activations.none
  return account.end_time > now() ? activations.active : activations.expired
}

export const isPartner = (who: Who) => activationOf(who) === activations.active

/** 0 for everybody who is no active partner. */
export const partnerLevel = (who: Who) => (isPartner(who) ? partnerAccount(who)!.level : 0)

/** What somebody has risen to, also while their account has ended. */
export const levelReached = (who: Who) => partnerAccount(who)?.level ?? 0

/** Refuses everybody but active partners, and tells whose account has ended so. */
export function needOpenAccount(who: Who, refusalCode?: number, what = '使用') {
  const activation = activationOf(who)
  if (activation === activations.expired) refuse(`您的合伙人权益已到期，续期后可${what}。`, refusalCode)
  if (activation === activations.none) refuse(`您还未开通合伙人，开通后可${what}。`, refusalCode)
}

/** The same, and those below a level. */
export function needPartner(who: Who, level: number = partnerLevels.specialist, refusalCode?: number) {
  needOpenAccount(who, refusalCode)
  if (partnerLevel(who) < level) refuse('您的合伙人级别不足，快去完成升级指标吧！', refusalCode)
}

export const customersWait: Duration = `${daysCustomersWait}d`

/** Whose customers wait no longer, once the last month is settled by what they did in it. */
export const endedLongAgo = (): [string, string] => [
  'freed_time IS NULL AND end_time <= ? AND open_month > substr(end_time, 1, 7)',
  before(customersWait),
]

/** What somebody has bought or was granted comes on top of what they still have. `endOf` tells until when, from a moment on. */
export function extendPartnerAccount(who: Who, endOf: (from: string) => string) {
  const end = partnerAccount(who)?.end_time ?? ''
  openPartnerAccount(who, endOf(end > now() ? end : now()))
}

/** Opens the account, or opens it again. A level once reached stays. */
export function openPartnerAccount({ staffId }: Who, end_time: string, level: number = partnerLevels.specialist) {
  db.run(
    `INSERT INTO partners (id, level, start_time, end_time, open_month) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET start_time = excluded.start_time, end_time = excluded.end_time,
       open_month = min(open_month, excluded.open_month), freed_time = NULL`,
    staffId,
    level,
    now(),
    end_time,
    today().slice(0, 7),
  )
}

export const setPartnerLevel = ({ staffId }: Who, level: number) =>
  void db.run('UPDATE partners SET level = ? WHERE id = ?', level, staffId)
