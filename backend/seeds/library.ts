/*
 * Writes the categories, then each offer as goods with a single item and two suites, and last the
 * notes about them. Nothing is read back: rows refer to each other by ids reckoned from their
 * places in `categories`, `shelf` and `notes`. Goods count from 1, single items from 100, suites
 * from 1000 and notes from 2000. Reordering a list therefore changes what its rows are tied to.
 */
import { noteKinds, commissionSizes as sizes } from '../../contract/goods/library'
import { before, type Duration } from '../core/clock'
import { yuan } from '../core/cents'
import { db } from '../core/database'
import type { StoredActivities } from '../records/goods/activities'
import { clip, goodsPicture, idsOf, photo } from './samples'
import { story } from './story'

/** Goods that earn a commission, with what others have written about them. The first of them are those of the shop. */

const idOf = idsOf(3)

/**
 * The place of a category is its id, and the place of a child is the last digit of the child's id,
 * so a category can have at most ten children.
 */
const categories: [name: string, children: string[]][] = [
  ['全部', []],
  ['食品', ['全部', '水果', '粮油', '茶饮', '零食', '营养']],
  ['日用', ['全部', '清洁', '家纺']],
  ['穿戴', ['全部', '服饰', '鞋包']],
  ['数码户外', []],
]
/**
 * Fruit is child 1 of category 1, which gives [1, 11]; a category without a child gives 0 as the
 * second number. Both names must be spelt as in the table, since a search that finds nothing
 * yields -1 and so a wrong id.
 */
const categoryId = (name: string, child = '') => {
  const at = categories.findIndex(([category]) => category === name)
  return [at, child ? at * 10 + categories[at]![1].indexOf(child) : 0]
}

/**
 * `image` is the bare name that `goodsPicture` turns into a path, and `percent` is the commission
 * in whole percents.
 */
interface Offer {
  image: string
  name: string
  category: [string, string?]
  cents: number
  percent: number
  sold: number
  good: string
  use: string
}

/**
 * Notes name these goods by place, and whether a place is even decides about activities. Add new
 * goods at the end, so that the others keep both.
 */
const shelf: Offer[] = [
  {
    image: 'orange',
    name: '赣南脐橙 5斤装',
    category: ['食品', '水果'],
    cents: 3990,
    percent: 15,
    sold: 1286,
    good: '当季现摘，皮薄多汁',
    use: '阴凉通风处可放两周，冷藏后口感更脆。',
  },
  {
    image: 'tea',
    name: '高山云雾绿茶 250g',
    category: ['食品', '茶饮'],
    cents: 8800,
    percent: 25,
    sold: 742,
    good: '海拔800米春茶，回甘持久',
    use: '每次3克，85℃热水冲泡，可续水三次。',
  },
  {
    image: 'rice',
    name: '东北五常大米 10斤装',
    category: ['食品', '粮油'],
    cents: 6980,
    percent: 12,
    sold: 968,
    good: '当年新米，煮好满屋米香',
    use: '米水比例1:1.2，浸泡20分钟再煮更软糯。',
  },
  {
    image: 'coffee',
    name: '云南小粒咖啡 挂耳20包',
    category: ['食品', '茶饮'],
    cents: 5900,
    percent: 20,
    sold: 655,
    good: '中度烘焙，不酸不苦',
    use: '撕开挂在杯口，分三次注入150毫升热水。',
  },
  {
    image: 'soap',
    name: '氨基酸泡沫洗手液 500ml',
    category: ['日用', '清洁'],
    cents: 1990,
    percent: 30,
    sold: 431,
    good: '按压即出泡沫，洗后不紧绷',
    use: '取一泵搓洗20秒，再用清水冲净。',
  },
  {
    image: 'towel',
    name: '新疆长绒棉毛巾 3条装',
    category: ['日用', '家纺'],
    cents: 2990,
    percent: 18,
    sold: 388,
    good: '长绒棉织造，吸水不掉毛',
    use: '首次使用前用温水清洗，不加柔顺剂。',
  },
  {
    image: 'socks',
    name: '纯棉中筒袜 5双装',
    category: ['穿戴', '服饰'],
    cents: 2490,
    percent: 18,
    sold: 517,
    good: '透气不闷脚，久穿不下滑',
    use: '建议翻面机洗，自然晾干。',
  },
  {
    image: 'cookie',
    name: '黄油曲奇礼盒 480g',
    category: ['食品', '零食'],
    cents: 4590,
    percent: 22,
    sold: 240,
    good: '新鲜黄油现烤，入口即化',
    use: '开封后密封，七天内吃完。',
  },
  {
    image: 'cream',
    name: '山茶花保湿面霜 50g',
    category: ['日用', '清洁'],
    cents: 12800,
    percent: 35,
    sold: 196,
    good: '轻薄不油，整天水润',
    use: '早晚洁面后取黄豆大小，轻拍至吸收。',
  },
  {
    image: 'lamp',
    name: '护眼台灯 三档调光',
    category: ['日用', '家纺'],
    cents: 15900,
    percent: 16,
    sold: 133,
    good: '光线柔和不刺眼',
    use: '放在书写手的对侧，避免阴影。',
  },
  {
    image: 'sneaker',
    name: '轻便休闲运动鞋',
    category: ['穿戴', '鞋包'],
    cents: 16900,
    percent: 20,
    sold: 301,
    good: '一双只有400克，走一天不累',
    use: '用软刷蘸清水刷洗，避免暴晒。',
  },
  {
    image: 'handbag',
    name: '头层牛皮通勤包',
    category: ['穿戴', '鞋包'],
    cents: 29900,
    percent: 28,
    sold: 87,
    good: '放得下14寸电脑',
    use: '沾水后用干布擦干，定期上皮革油。',
  },
  {
    image: 'headphones',
    name: '头戴式降噪耳机',
    category: ['数码户外'],
    cents: 39900,
    percent: 10,
    sold: 158,
    good: '充一次电用40小时',
    use: '长按电源键3秒配对蓝牙。',
  },
  {
    image: 'tent',
    name: '三人速开帐篷',
    category: ['数码户外'],
    cents: 25900,
    percent: 15,
    sold: 64,
    good: '30秒撑开，双层防雨',
    use: '选平整地面，四角用地钉固定。',
  },
  {
    image: 'health',
    name: '益生菌固体饮料 30条',
    category: ['食品', '营养'],
    cents: 29800,
    percent: 15,
    sold: 90,
    good: '每条含300亿活菌，饭后一条',
    use: '早餐后用40℃以下的温水冲服。',
  },
  {
    image: 'health',
    name: '益生菌固体饮料 体验装',
    category: ['食品', '营养'],
    cents: 3990,
    percent: 15,
    sold: 127,
    good: '先试七天，再决定要不要长期喝',
    use: '每天一条，温水冲服。',
  },
  {
    image: 'health',
    name: '膳食纤维粉 2罐',
    category: ['食品', '营养'],
    cents: 17600,
    percent: 15,
    sold: 164,
    good: '菊粉和燕麦纤维，没有添加糖',
    use: '每次10克，加入水或酸奶。',
  },
  {
    image: 'health',
    name: '乳清蛋白粉 900g',
    category: ['食品', '营养'],
    cents: 26800,
    percent: 15,
    sold: 201,
    good: '每份含24克蛋白质',
    use: '运动后半小时内，200毫升水冲一勺。',
  },
  {
    image: 'health',
    name: '褪黑素软糖 60粒',
    category: ['食品', '营养'],
    cents: 12800,
    percent: 15,
    sold: 238,
    good: '每粒含1毫克褪黑素',
    use: '睡前半小时一粒，不要开车。',
  },
  {
    image: 'health',
    name: '维生素C咀嚼片 100片',
    category: ['食品', '营养'],
    cents: 6900,
    percent: 15,
    sold: 275,
    good: '每片100毫克，酸甜口味',
    use: '每天一到两片，直接咀嚼。',
  },
]

/**
 * The three activities get the goods' id with 1, 2 or 3 appended. The recharge asks for twice the
 * price: 7980 cents for goods of 3990.
 */
function activitiesOf(goods_id: string, { name, image, cents, sold }: Offer): StoredActivities {
  const common = { goods_id, suite_name: name, actual_sales_svolume: sold }
  return {
    zeroInfo: {
      ...common,
      id: `${goods_id}1`,
      help_num: 3,
      help_condition: 1,
      repeat_join: 2,
      directly_receive: 2,
      receive_condition: { text_type: 0, text_postage: '8.00' },
      satisfy_amount: '0.00',
      first_order: 1,
      share_img: goodsPicture(image),
    },
    recharge: {
      ...common,
      id: `${goods_id}2`,
      recharge: yuan(cents * 2),
      image: goodsPicture(image),
    },
    threepeopleInfo: {
      ...common,
      id: `${goods_id}3`,
      retail_price: yuan(cents),
      image: goodsPicture(image),
      gift_goods_info: { suite_name: `${name}体验装` },
    },
  }
}

function offer(at: number, goods: Offer) {
  const { image, name, category, cents, percent, sold, good, use } = goods
  const id = idOf(at + 1)
  const [category_id, category_two] = categoryId(...category) as [number, number]
  // The higher limit has to be tested first. Tea with 25% is large, oranges with 15% are small,
  // and rice with 12% falls to the usual size.
  const goods_level = percent >= 25 ? sizes.large : percent >= 15 ? sizes.small : sizes.usual
  db.insert('commission_goods', {
    id,
    category_id,
    category_two,
    goods_name: name,
    image: goodsPicture(image),
    goods_level,
    actual_sales_svolume: sold,
    // Some goods take part in everything, others in nothing.
    activities: JSON.stringify(at % 2 ? {} : activitiesOf(id, goods)),
  })
  const single = idOf(100 + at)
  db.insert('single_items', {
    id: single,
    goods_id: id,
    goods_name: name,
    image: goodsPicture(image),
    goods_level,
    cents,
    product_advantages: good,
    usage_dosage: use,
    product_ingredients: '见商品包装',
    applicable: '适合全家使用',
    product_endorsement: '平台自营，7天无理由退换',
  })
  // The gift is the single item of the goods four places further on, starting over at the end:
  // oranges come with soap, and the last of the 20 goods with coffee. Its id is known before its
  // row is written. With only 1, 2 or 4 goods it would be the item itself, and the two keys in
  // `contents` would become one.
  const gift = idOf(100 + ((at + 4) % shelf.length))
  const texts = {
    efficacy: good,
    selling_point: `${good}。\n已有${sold}人买过，平台自营，坏了包赔。`,
    package_usage_and_dosage: use,
  }
  // For oranges at 3990 cents the family suite costs 7581 and holds two of the item and one gift.
  // `contents` maps the ids of single items to quantities.
  const suites = [
    { suite_name: '标准装', cents, contents: { [single]: 1 } },
    { suite_name: '家庭装', cents: Math.round(cents * 1.9), contents: { [single]: 2, [gift]: 1 } },
  ]
  // `contents` is taken out of the suite because it is stored as JSON, while the rest goes in as
  // it is. Each of the goods has ten ids for suites, so the first uses 1000 and 1001. The stock
  // falls by 9 a place, from 320 to 149 for the twentieth.
  for (const [place, { contents, ...suite }] of suites.entries()) {
    db.insert('goods_suites', {
      id: idOf(1000 + at * 10 + place),
      goods_id: id,
      ...suite,
      ...texts,
      contents: JSON.stringify(contents),
      market_cents: Math.round(suite.cents * 1.4),
      commission_percent: percent,
      stock_num: 320 - at * 9,
      recharge_cents: suite.cents * 2,
    })
  }
}

/**
 * `goods` is a place in `shelf` counted from 0, so 0 means the oranges. `media` needs at least one
 * entry, because the first decides the kind and the cover.
 */
type Note = [goods: number, ago: Duration, title: string, content: string, media: string[], byPlatform?: boolean]

const notes: Note[] = [
  [
    0,
    '1d',
    '一口爆汁的脐橙',
    '<p><b>一口爆汁！</b>赣南脐橙今早刚摘，<br>皮薄好剥，孩子一次能吃三个。</p>',
    ['camera', 'gift', 'note', 'storefront', 'palette', 'coffee'].map(photo),
    true,
  ],
  [0, '2d', '开箱视频', '从果园到餐桌只要48小时，开箱看看有多新鲜。', [clip(1)]],
  [0, '3d', '办公室下午茶', '切好装盒带去公司，同事都来问链接。\n酸甜刚好，没有籽。', ['coffee', 'camera'].map(photo)],
  [0, '5d', '送长辈的心意', '5斤装一盒，拎着去看爸妈刚好。', ['gift'].map(photo)],
  [0, '6d', '榨汁不加糖', '两个橙子一杯汁，甜度刚好。', ['palette', 'note', 'tea'].map(photo)],
  [0, '8d', '果园实拍', '跟着镜头去果园走一圈。', [clip(2)]],
  [0, '9d', '橙皮别扔', '晒干的橙皮放进鞋柜，去味又好闻。', ['storefront', 'palette'].map(photo)],
  [
    1,
    '1d',
    '云雾里的春茶',
    '<p>明前采摘，一芽一叶。<br>第一泡清香，第三泡回甘。</p>',
    ['tea', 'gift', 'note'].map(photo),
    true,
  ],
  [1, '4d', '一杯茶的时间', '看茶叶在杯子里慢慢舒展开。', [clip(3)]],
  [2, '2d', '米饭控集合', '不用配菜也能吃两碗。', ['storefront', 'camera'].map(photo)],
  [
    3,
    '2d',
    '早八人的续命水',
    '撕开、挂上、冲水，三分钟喝到一杯现磨香。',
    ['coffee', 'note', 'camera', 'gift'].map(photo),
  ],
  [3, '3d', '冰美式也好喝', '提前冻一盒冰块，夏天就靠它。', [clip(4)]],
]

story(() => {
  for (const [at, [name, children]] of categories.entries()) {
    db.insert('goods_categories', { id: at, name })
    // The child ids must agree with `categoryId`. The first child, which stands for all, gets the
    // parent's id negated instead: under food it is -1, and fruit is 11.
    children.forEach((child, place) =>
      db.insert('goods_categories', { id: place ? at * 10 + place : -at, parent_id: at, name: child }),
    )
  }
  shelf.forEach((goods, at) => offer(at, goods))
  for (const [at, [goods, ago, title, text_content, media, byPlatform = false]] of notes.entries()) {
    // The first file decides for the whole note, so pictures and a clip should not be mixed. The
    // cover of `clip1.mp4` is `clip1compress.jpg` beside it, while a note with pictures uses its
    // first.
    const isVideo = media[0]!.endsWith('.mp4')
    db.insert('goods_notes', {
      id: idOf(2000 + at),
      goods_id: idOf(goods + 1),
      title,
      text_content,
      is_admin: byPlatform,
      release_time: before(ago),
      upload_type: isVideo ? noteKinds.video : noteKinds.pictures,
      view_content: media.join(),
      cover_sheet: isVideo ? media[0]!.replace('.mp4', 'compress.jpg') : media[0]!,
    })
  }
})
