/*
 * Turns a partner's raw figures into eight labelled texts in the order of the table, with ￥ in
 * front of money.
 */
import type { PartnerFigures } from '@contract/partners/earnings'

/** Servers of different age name some of them differently; the first name that is there counts. */
const figures: { label: string; names: string[]; money?: true }[] = [
  { label: '活跃客户数', names: ['active_customer_count'] },
  { label: '待跟进客户数', names: ['pending_follow_count', 'follow_pending_count', 'follow_up_count'] },
  { label: '活动参与人数', names: ['activity_join_count'] },
  { label: '裂变人数', names: ['fission_count'] },
  { label: '下单人数', names: ['order_user_count'] },
  { label: '销售额', names: ['sales_amount'], money: true },
  { label: '预估收入', names: ['estimate_income'], money: true },
  { label: '添加微信人数', names: ['add_wechat_count'] },
]

/**
 * Zero counts as there: with pending_follow_count 0 and follow_up_count 4 the figure is 0, not 4.
 * An empty string is passed over, and when no name has a value the figure is 0.
 */
const isThere = (value: unknown) => value !== undefined && value !== null && value !== ''

export const partnerFigures = (data: Partial<PartnerFigures> & Record<string, unknown> = {}) =>
  figures.map(({ label, names, money }) => {
    const value = names.map((name) => data[name]).find(isThere) ?? 0
    return { label, value: money ? `￥${value}` : `${value}` }
  })
