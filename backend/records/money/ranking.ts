/*
 * Ranks people by what their wallets have earned. Triggers on the bills keep one running sum per
 * user, so a ranking never adds up bills itself. When a bill changes, only the difference is
 * booked: one of 500 cents adds 500 when it settles and takes 500 away if it leaves that state.
 * From these sums best picks the people, and shownTo turns them into the answer for one caller.
 * The nationwide list is shared between callers for a minute, while that of a city is read at each
 * request.
 */
import type { IncomeRanking, RankedUser } from '../../../contract/money/ranking'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { letTimePass } from '../../core/ledger'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { isMemberNow } from '../people/staff'
import { isStillThere } from '../people/users'

/** What everybody has earned so far, added up as it arrives: nobody can wait until all bills have been read. */
schema('incomes', [
  `CREATE TABLE incomes (user_id TEXT PRIMARY KEY, cents INTEGER NOT NULL) STRICT, WITHOUT ROWID;
  CREATE INDEX incomes_by_cents ON incomes (cents);
  INSERT INTO incomes
    SELECT owner_id, sum(money) FROM bills WHERE account = 'wallet' AND state = 20 AND money > 0 GROUP BY owner_id;
  CREATE TRIGGER income_arrives AFTER INSERT ON bills
    WHEN NEW.account = 'wallet' AND NEW.state = 20 AND NEW.money > 0 BEGIN
  INSERT INTO incomes VALUES (NEW.owner_id, NEW.money) ON CONFLICT (user_id) DO UPDATE SET cents = cents + excluded.cents;
END;
  CREATE TRIGGER income_changes AFTER UPDATE OF state, money ON bills
    WHEN NEW.account = 'wallet' AND iif(NEW.state = 20 AND NEW.money > 0, NEW.money, 0) <> iif(OLD.state = 20 AND OLD.money > 0, OLD.money, 0) BEGIN
  INSERT INTO incomes VALUES (NEW.owner_id, iif(NEW.state = 20 AND NEW.money > 0, NEW.money, 0) - iif(OLD.state = 20 AND OLD.money > 0, OLD.money, 0)) ON CONFLICT (user_id) DO UPDATE SET cents = cents + excluded.cents;
END;
  CREATE INDEX staff_by_region ON staff (region) WHERE region <> ''`,
])
// The price of a sample that comes back was never earned.
schema('2026-12-25 13:30 incomes', [
  `DROP TRIGGER income_arrives;
  DROP TRIGGER income_changes;
  DELETE FROM incomes;
  INSERT INTO incomes
    SELECT owner_id, sum(money) FROM bills
    WHERE account = 'wallet' AND state = 20 AND money > 0 AND movement <> 'earn by cashBack' GROUP BY owner_id;
  CREATE TRIGGER income_arrives AFTER INSERT ON bills
    WHEN NEW.account = 'wallet' AND NEW.state = 20 AND NEW.money > 0 AND NEW.movement <> 'earn by cashBack' BEGIN
  INSERT INTO incomes VALUES (NEW.owner_id, NEW.money) ON CONFLICT (user_id) DO UPDATE SET cents = cents + excluded.cents;
END;
  CREATE TRIGGER income_changes AFTER UPDATE OF state, money ON bills
    WHEN NEW.account = 'wallet' AND NEW.movement <> 'earn by cashBack' AND iif(NEW.state = 20 AND NEW.money > 0, NEW.money, 0) <> iif(OLD.state = 20 AND OLD.money > 0, OLD.money, 0) BEGIN
  INSERT INTO incomes VALUES (NEW.owner_id, iif(NEW.state = 20 AND NEW.money > 0, NEW.money, 0) - iif(OLD.state = 20 AND OLD.money > 0, OLD.money, 0)) ON CONFLICT (user_id) DO UPDATE SET cents = cents + excluded.cents;
END`,
])

/**
 * A row as the database gives it: membership is 0 or 1, the income is in cents, and director_id is
 * there only to be compared with the caller. shownTo converts the first two and leaves the last
 * out of the answer.
 */
type Ranked = Omit<RankedUser, 'friendsState' | 'money' | 'unit' | 'is_member'> & {
  is_member: number
  cents: number
  director_id: string
}

/**
 * The condition goes into the SQL as it stands, so it must be written in the code, and whatever a
 * request sends belongs in the values. The time is taken together with the rows, so a kept list
 * still tells when it was read. Equal incomes are ordered by user id, which keeps their places
 * stable between two readings.
 */
const best = (where: string, ...values: Value[]) => ({
  endUpdateTime: now(),
  list: db.all<Ranked>(
    `SELECT users.id AS userId, photo, realname, ${isMemberNow('staff')} AS is_member, cents, director_id
     FROM incomes JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
     WHERE cents > 0 AND ${isStillThere('users.phone')} AND ${where} ORDER BY cents DESC, userId LIMIT 50 -- reads all: of one region`,
    ...values,
  ),
})

/**
 * Runs for each caller on a list that may be shared, so it builds new objects and leaves the rows
 * as they are. The friend mark has to be worked out here, because a kept list knows nothing of who
 * is asking.
 */
const shownTo = ({ staffId }: Caller, { endUpdateTime, list }: ReturnType<typeof best>): IncomeRanking => ({
  endUpdateTime,
  cumulativeIncomeList: list.map(({ cents, director_id, is_member, ...user }) => ({
    ...user,
    is_member: !!is_member,
    friendsState: director_id === staffId,
    money: yuan(cents),
    unit: '元',
  })),
})

/**
 * letTimePass gets no user id, since the list covers everybody, and it runs before the reading so
 * that incomes due by now are counted. Both happen only when the kept list is renewed.
 */
const nationwide = kept('1m', () => {
  letTimePass()
  return best('true')
})

endpoint('GET /user/getASummary', { for: 'user' }, (caller) => shownTo(caller, nationwide()))

// The first condition repeats that of the index staff_by_region, which SQLite uses only when the
// query contains it. It also makes an empty region find nobody rather than everyone without a
// region.
endpoint('GET /user/getRegionRanking', { for: 'user' }, (caller, sent) =>
  shownTo(caller, best("region <> '' AND region = ?", text(sent.region))),
)
