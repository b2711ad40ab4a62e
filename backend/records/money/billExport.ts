import writeExcelFile from 'write-excel-file/node'
import type { MerchantBill } from '../../../contract/money'
import { roles } from '../../../contract/people/roles'
import { app } from '../../core/app'
import { after, before } from '../../core/clock'
import { db } from '../../core/database'
import { bare, endpoint, refuse } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'
import { text, whole } from '../../core/read'
import { tickets } from '../../core/tickets'

/**
 * A merchant's bills as an Excel file. The phone's download sends no session, so the address itself is the
 * secret: it holds a ticket that only this merchant was given, for an hour.
 */
interface Wanted {
  merchant: string
  /** 0 is every type. */
  type: number
  from: string
  to: string
}
const wanted = tickets<Wanted>('1h')

const isDay = (value: string) => /^\d{4}-\d\d-\d\d$/.test(value)

/** The spans end yesterday: today's bills are still coming. */
function spanOf({ dateType, start_time, end_time }: { dateType?: unknown; start_time?: unknown; end_time?: unknown }) {
  const yesterday = before('1d').slice(0, 10)
  if (dateType === 'week') return { from: before('7d', yesterday).slice(0, 10), to: yesterday }
  if (dateType === 'month') return { from: before('30d', yesterday).slice(0, 10), to: yesterday }
  const [from, to] = [text(start_time), text(end_time)]
  if (!isDay(from) || !isDay(to)) return refuse('请选择起始日期和结束日期。')
  if (to < from) return refuse('结束日期不能早于起始日期。')
  // Three months have at most 92 days.
  if (after('92d', from).slice(0, 10) < to) return refuse('最长可以导出三个月的账单。')
  return { from, to }
}

endpoint('GET /task/capital/billExcelExport', { for: roles.merchant }, ({ id }, sent) => {
  const { from, to } = spanOf(sent)
  const ticket = wanted.issue({ merchant: id, type: whole(sent.type), from, to })
  return bare(`/exports/${ticket}/bills-${from}-${to}.xlsx`)
})

const headings = ['时间', '类型', '名称', '工作名称', '金额（元）', '赠送金（元）', '可用余额（元）', '冻结余额（元）', '账单编号', '备注']
const widths = [20, 8, 26, 30, 12, 14, 16, 16, 22, 30]

/** Texts are written as texts, so nothing that somebody has typed runs as a formula. */
const texted = (value: string) => ({ value, type: String })
const amount = (value: number) => ({ value, type: Number, format: '0.00' })

function sheetOf({ merchant, type, from, to }: Wanted) {
  letTimePass(merchant)
  const bills = db.all<MerchantBill>(
    `SELECT * FROM merchant_bills WHERE merchant_id = ? AND ? IN (0, type) AND date BETWEEN ? AND ? ORDER BY id`,
    merchant,
    type,
    from,
    to,
  )
  return [
    headings.map((value) => ({ value, type: String, fontWeight: 'bold' as const })),
    ...bills.map((bill) => [
      texted(bill.create_time),
      texted(bill.type_name),
      texted(bill.title),
      texted(bill.task_name),
      amount(bill.money),
      amount(Math.abs(Number(bill.deducting_gift_money))),
      amount(Number(bill.available_balance)),
      amount(Number(bill.amount_to_be_settled)),
      texted(bill.bill_number),
      texted(bill.remark),
    ]),
  ]
}

app.get('/exports/:ticket/:name', async (c) => {
  const asked = wanted.find(c.req.param('ticket'))
  if (!asked) return c.text('Not found', 404)
  const file = writeExcelFile(sheetOf(asked), { sheet: '账单', columns: widths.map((width) => ({ width })), stickyRowsCount: 1 })
  return c.body(new Uint8Array(await file.toBuffer()), 200, {
    'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    'Content-Disposition': `attachment; filename="${c.req.param('name').replace(/[^\w.-]/g, '')}"`,
    'Cache-Control': 'private, no-store',
  })
})
