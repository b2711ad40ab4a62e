/**
 * Builds a fixed set of goods once, when the module loads, and arranges the same objects into the
 * groups of showcase. A change to one of them therefore shows in each group that holds it.
 */
interface Goods {
  picture: string
  name: string
  price: string
  before?: string
}

/**
 * picture is a bare file name: 'tea' becomes /static/images/goods/tea.png.
 */
const goods = (picture: string, name: string, price: string, before?: string): Goods => ({
  picture: `/static/images/goods/${picture}.png`,
  name,
  price,
  before,
})

/**
 * Names are matched to rows by position, so both lists must keep the same order.
 */
const [orange, tea, rice, coffee, soap, towel, socks] = [
  goods('orange', '赣南脐橙 5斤装', '29.9', '39.9'),
  goods('tea', '高山云雾绿茶', '68', '88'),
  goods('rice', '五常大米 10斤装', '59.8', '69.8'),
  goods('coffee', '云南挂耳咖啡', '49', '59'),
  goods('soap', '氨基酸洗手液', '15.9', '19.9'),
  goods('towel', '长绒棉毛巾 3条装', '24.9', '29.9'),
  goods('socks', '纯棉中筒袜 5双装', '19.9', '24.9'),
]

/** Samples of what the shop has to offer. Nothing of it is loaded. */
export const showcase = {
  offer: orange,
  member: [orange, tea, rice],
  bargain: [soap, towel, socks],
  picked: [coffee, tea, orange, rice],
  shared: [orange, tea, rice, coffee, soap, towel, socks, tea],
}

/**
 * Labels repeat, so they can't serve as unique keys.
 */
export const shareTabbar = ['美味食品', '美妆护肤', '分类名称', '分类名称', '分类名称']
