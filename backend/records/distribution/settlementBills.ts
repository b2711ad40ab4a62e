/*
 * Shows users the wallet bills by which commissions were paid, as a total, a list of months, a
 * page of one month and a single bill. commissionBills builds these four queries for a set of
 * sources, and two instances serve two groups of endpoints. Total and months let time pass in the
 * ledger before they read.
 */
import type { SettlementBill } from '../../../contract/distribution/figures'
import { moneyStates, type MonthEntry, type WalletBill } from '../../../contract/money'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'
import { allOf, page, text } from '../../core/read'
import { walletBillColumns } from '../money/wallets'

type Source = 'influencers' | 'orders' | 'team'

/** The bills of a wallet by which commissions were paid: those of influencers, or those of the own store and team. */
function commissionBills(...sources: Source[]) {
  // For 'orders' and 'team' this gives movement IN ('earn by orders','earn by team').
  const movement = `movement IN (${sources.map((source) => `'earn by ${source}'`).join()})`
  // Holds two placeholders for the user, which is why each query built on it passes id twice.
  const paid = `FROM wallet_bills WHERE user_id = ? AND id IN (SELECT id FROM bills WHERE owner_id = ? AND ${movement})`
  const columns = `id, ${walletBillColumns.join(', ')}`
  return {
    total({ id }: Caller) {
      letTimePass(id)
      // Only settled bills count towards the total, and coalesce makes it 0 where there are none.
      const sum = `SELECT coalesce(sum(money), 0) AS cents FROM bills WHERE owner_id = ? AND ${movement} AND state = ${moneyStates.settled}`
      return yuan(db.one<{ cents: number }>(sum, id)!.cents)
    },
    months({ id }: Caller) {
      letTimePass(id)
      return db.all<MonthEntry>(`SELECT DISTINCT month ${paid} ORDER BY month DESC`, id, id)
    },
    bills: ({ id }: Caller, sent: { pageNo?: unknown; pageSize?: unknown; month?: unknown }) =>
      page<WalletBill>(
        allOf(sent),
        `SELECT ${columns} ${paid} AND month = ? ORDER BY time DESC, id DESC`,
        id,
        id,
        text(sent.month),
      ),
    // The filter on owner and movement applies here too, so the id of another user's bill, or of
    // one from another source, is refused as not found.
    bill: ({ id }: Caller, sent: { id?: unknown }) =>
      db.one<SettlementBill>(
        `SELECT id, business_name, amount, time, bill_number, balance, remark ${paid} AND id = ?`,
        id,
        id,
        text(sent.id),
      ) ?? refuse('没有找到这份账单。'),
  }
}

const influencers = commissionBills('influencers')
endpoint('GET /task/capital/disBillTotal', { for: 'user' }, influencers.total)
endpoint('GET /task/capital/findMonth', { for: 'user' }, influencers.months)
endpoint('GET /task/capital/disBillPage', { for: 'user' }, influencers.bills)
endpoint('GET /task/capital/disBillDetails', { for: 'user' }, influencers.bill)

const store = commissionBills('orders', 'team')
endpoint('GET /wxStore/statistics/myStoreDisBillTotal', { for: 'user' }, store.total)
endpoint('GET /wxStore/statistics/month', { for: 'user' }, store.months)
endpoint('GET /wxStore/statistics/myStoreDisBillPage', { for: 'user' }, store.bills)
endpoint('GET /wxdistribution/wxDisBillDetails', { for: 'user' }, store.bill)
