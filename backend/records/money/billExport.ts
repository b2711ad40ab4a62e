/*
 * Gives a merchant their own bills of a span of days as a spreadsheet. The endpoint first has the
 * span worked out or refused, then hands it on with the caller's id as the merchant, so a request
 * can't ask for somebody else's bills. The rows are read from the database and must keep the order
 * of the column headings.
 */
import type { MerchantBill } from '../../../contract/money'
import { roles } from '../../../contract/people/roles'
import { after, before, isDay } from '../../core/clock'
import { db } from '../../core/database'
import { bare, endpoint, refuse } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'
import { text, whole } from '../../core/read'
import { sheets } from '../files/sheets'

/** A merchant's bills as an Excel file. */
interface Wanted {
  merchant: string
  /** 0 is every type. */
  type: number
  from: string
  to: string
}

/** The spans end yesterday: today's bills are still coming. */
function spanOf({ dateType, start_time, end_time }: { dateType?: unknown; start_time?: unknown; end_time?: unknown }) {
  const yesterday = before('1d').slice(0, 10)
  // Both ends count: if yesterday is 2097-03-10, a week begins on 2097-03-03.
  if (dateType === 'week') return { from: before('7d', yesterday).slice(0, 10), to: yesterday }
  if (dateType === 'month') return { from: before('30d', yesterday).slice(0, 10), to: yesterday }
  const [from, to] = [text(start_time), text(end_time)]
  if (!isDay(from) || !isDay(to)) return refuse('请选择起始日期和结束日期。')
  // Days written year first compare correctly as text. The same day twice is a span of one day.
  if (to < from) return refuse('结束日期不能早于起始日期。')
  // Three months have at most 92 days.
  if (after('92d', from).slice(0, 10) < to) return refuse('最长可以导出三个月的账单。')
  return { from, to }
}

const columns = [
  { heading: '时间', width: 20 },
  { heading: '类型', width: 8 },
  { heading: '名称', width: 26 },
  { heading: '工作名称', width: 30 },
  { heading: '可用金额变化（元）', width: 20 },
  { heading: '冻结金额变化（元）', width: 20 },
  { heading: '赠送金（元）', width: 14 },
  { heading: '可用余额（元）', width: 16 },
  { heading: '冻结余额（元）', width: 16 },
  { heading: '账单编号', width: 22 },
  { heading: '备注', width: 30 },
]

interface ExportedBill extends MerchantBill {
  /** By how many cents each has changed: these add up to the balances, the amounts of the bills don't. */
  available: number
  frozen: number
  gift: number
}

function rowsOf({ merchant, type, from, to }: Wanted) {
  // This stands before the query so that the rows can show what it changes in the ledger.
  letTimePass(merchant)
  // With type 0 the IN holds for every bill; with 3, just for bills of type 3.
  const bills = db.all<ExportedBill>(
    `SELECT merchant_bills.*, available, frozen, gift
     FROM merchant_bills JOIN bills USING (id)
     WHERE merchant_id = ? AND ? IN (0, merchant_bills.type) AND date BETWEEN ? AND ? ORDER BY id`,
    merchant,
    type,
    from,
    to,
  )
  // Cells match the headings by position alone. Cents become yuan, 1250 giving 12.5, while the
  // balances are only turned into numbers.
  return bills.map((bill) => [
    bill.create_time,
    bill.type_name,
    bill.title,
    bill.task_name,
    bill.available / 100,
    bill.frozen / 100,
    bill.gift / 100,
    Number(bill.available_balance),
    Number(bill.amount_to_be_settled),
    bill.bill_number,
    bill.remark,
  ])
}

const billSheet = sheets('bills', '账单', columns, rowsOf)

endpoint('GET /task/capital/billExcelExport', { for: roles.merchant, most: 10 }, (caller, sent) => {
  const { from, to } = spanOf(sent)
  return bare(billSheet(caller, { merchant: caller.id, type: whole(sent.type), from, to }, `bills-${from}-${to}`))
})
