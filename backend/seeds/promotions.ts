/*
 * Fills a shop with three goods, their specifications, clips, music and shared materials, then has
 * a promoter publish promotions for them. The story runs its four steps in order: goods come first
 * because materials and promotions name their ids. seedVideos reads shop_goods, which the story of
 * the imported shop module fills. A fourth promotion is set 25 days back and finds the promoter by
 * phone, so it needs the account that seedTasks creates. Fixed ids tie the records together and
 * let other modules name them.
 */
import { goodsMaterialKinds as types, promotionKinds as kinds } from '../../contract/goods/promotion'
import { clipFields } from '../../contract/goods/videos'
import { before } from '../core/clock'
import { db } from '../core/database'
import { publishPromotion } from '../records/goods/publishPromotion'
import { addMerchant } from '../records/merchants/merchants'
import { createUser, userByPhone } from '../records/people/users'
import { neighbours } from './home'
import { clip, goodsPicture, idsOf, photo } from './samples'
import './shop'
import { happened, story } from './story'

/** The app's own shop, and the work that makes its goods known. */

const idOf = idsOf(5)

export const goods = { tea: idOf(1), coffee: idOf(2), towel: idOf(3) }
/**
 * One series serves all records here, so each sort keeps to its own range: goods from 1,
 * specifications from 11, promotions from 101, tracks from 201, materials from 301. idOf(101)
 * gives '1780000000000050101'.
 */
export const promotions = { source: idOf(101), copy: idOf(102), clips: idOf(103), towel: idOf(104) }

/**
 * guide is a price as text, '88.00', while the two amounts in each of the specs are whole cents,
 * so 59_00 stands for 59.00.
 */
interface Shelf {
  id: string
  name: string
  image: string
  guide: string
  ratio: number
  sold: number
  specs: [name: string, cents: number, guide: number][]
}

const shelf: Shelf[] = [
  {
    id: goods.tea,
    name: '高山云雾绿茶',
    image: 'tea',
    guide: '88.00',
    ratio: 125,
    sold: 326,
    specs: [
      ['250g 单罐', 59_00, 88_00],
      ['250g×2 礼盒', 109_00, 168_00],
    ],
  },
  {
    id: goods.coffee,
    name: '云南小粒咖啡',
    image: 'coffee',
    guide: '59.00',
    ratio: 150,
    sold: 512,
    specs: [
      ['挂耳 10包', 19_90, 32_00],
      ['挂耳 20包', 36_90, 59_00],
    ],
  },
  {
    id: goods.towel,
    name: '新疆长绒棉毛巾',
    image: 'towel',
    guide: '29.90',
    ratio: 100,
    sold: 208,
    specs: [['3条装', 18_80, 29_90]],
  },
]

function seedGoods() {
  // The place on the shelf decides the specification ids, so moving an entry changes them.
  for (const [place, { id, name, image, guide, ratio, sold, specs }] of shelf.entries()) {
    db.insert('mall_goods', {
      id,
      create_time: before('90d'),
      product_name: name,
      product_main_image: goodsPicture(image),
      guiding_price: guide,
      product_rotation_chart: [goodsPicture(image), photo('gift')].join(),
      product_detail_diagram: photo('note'),
      commodity_commission_ratio: ratio,
      sales_volume: sold,
      default_specification: idOf(10 * (place + 1) + 1),
      feedback_requirements_materials: '画面清晰、光线自然，至少出现一次商品包装。',
    })
    // The ids run on from ten times the good's place: the coffee is second, so its specifications
    // get 21 and 22. The first one is what default_specification above points to. An eleventh
    // would take the first id of the next good.
    for (const [at, [form_name, cents, guide_cents]] of specs.entries()) {
      const specification_drawing = goodsPicture(image)
      db.insert('goods_specs', {
        id: idOf(10 * (place + 1) + at + 1),
        product_id: id,
        form_name,
        cents,
        guide_cents,
        specification_drawing,
      })
    }
  }
}

/** The clips of the WeChat shop's goods, and music to go with them. */
function seedVideos() {
  for (const { spec_id, goods_name } of db.all<{ spec_id: string; goods_name: string }>(
    'SELECT spec_id, goods_name FROM shop_goods',
  )) {
    // Each field gets two clips joined by a comma, numbered onward from field to field: the first
    // has clips 1 and 2, the second 3 and 4. Another entry in clipFields therefore calls for two
    // more clip files.
    const clips = clipFields.map((field, at) => [field, [clip(2 * at + 1), clip(2 * at + 2)].join()] as const)
    const video_synthesis_copywriting = `${goods_name}，用过的人都说好。点开视频，看看它是怎样来到你身边的。`
    db.insert('goods_clips', { spec_id, ...Object.fromEntries(clips), video_synthesis_copywriting })
  }
  for (const [at, [audio_name, file]] of [
    ['清晨', 'morning'],
    ['街角', 'street'],
    ['茶歇', 'tea'],
  ].entries()) {
    db.insert('tracks', {
      id: idOf(201 + at),
      audio_name: audio_name!,
      audio_address: `/files/upFiles/static/images/samples/music/${file}.m4a`,
    })
  }
}

/** What others have made of the coffee, for the talents who cut clips. */
function seedMaterials() {
  // Both neighbours must already have accounts, since the id is read straight from what
  // userByPhone finds.
  const [su, he] = [neighbours.suqing, neighbours.hejing].map((phone) => userByPhone(phone)!.id)
  // The order matters, because the place in this list becomes the id: pictures get 301 and 302,
  // videos 303 to 308, copies 309 and 310. The recommendations below rely on these numbers.
  const made: [type: number, content: string, by: string][] = [
    [types.pictures, ['coffee', 'camera'].map(photo).join(), su!],
    [types.pictures, ['storefront', 'note', 'gift'].map(photo).join(), he!],
    ...[1, 2, 3, 4, 5, 6].map((at): [number, string, string] => [types.videos, clip(at), at % 2 ? su! : he!]),
    [types.copies, '早八人的续命水：撕开、挂上、冲水，三分钟喝到一杯现磨香。', su!],
    [types.copies, '不加糖也不苦，云南的小粒咖啡，第一口就会爱上。', he!],
  ]
  made.forEach(([type, feedback_content, user_id], at) => {
    // Ages fall by a day per entry, from 30 days for the first to 21 for the tenth. More than 30
    // entries would make the length negative.
    const [id, create_time] = [idOf(301 + at), before(`${30 - at}d`)]
    db.insert('goods_materials', { id, product_id: goods.coffee, type, feedback_content, user_id, create_time })
  })
  // The first copy recommends one set of pictures and three videos, the second one of each. A new
  // entry in the middle of made would shift the ids and pair the copies with other materials.
  for (const at of [301, 303, 304, 305])
    db.insert('material_recommendations', { copy_id: idOf(309), material_id: idOf(at) })
  for (const at of [302, 306]) db.insert('material_recommendations', { copy_id: idOf(310), material_id: idOf(at) })
}

/** Who has other people's goods promoted, by phone number. Nobody signs in as they. */
export const promoter = '13800000031'

/**
 * What the promotions have in common. It is spread first in each call, so a field written after it
 * wins, as lasts does for the towel with '50d' in place of '30d'.
 */
const terms = {
  seats: 50,
  lasts: '30d',
  quoted_cents: 20_00,
  new_user_cents: 30_00,
  sales_commission_ratio: 100,
} as const

function seedTasks() {
  // The user's id also serves as the merchant's id, and the promotions carry it as merchant_id.
  // Both records are therefore made before anything is published.
  const merchant_id = createUser({ phone: promoter, realname: '好物推广', staff: { create_time: before('200d') } })
  addMerchant({
    id: merchant_id,
    create_time: before('200d'),
    entry_type: 1,
    name: '好物推广',
    merchant_nickname: '平台好物',
    payment_time: before('200d'),
  })
  publishPromotion({
    ...terms,
    merchant_id,
    id: promotions.source,
    kind: kinds.source,
    product_id: goods.tea,
    reward_cents: 5_00,
    title: '高山云雾绿茶原始素材',
    feedback_requirements: '收到样品后，拍摄3张以上实拍图和一段15秒以上的视频，画面里要有茶汤。',
  })
  publishPromotion({
    ...terms,
    merchant_id,
    id: promotions.copy,
    kind: kinds.copy,
    product_id: goods.coffee,
    reward_cents: 0,
    title: '云南小粒咖啡推广文案',
    feedback_requirements: '写一篇50字以上的推广文案，并推荐3到10个搭配的素材。',
  })
  publishPromotion({
    ...terms,
    merchant_id,
    id: promotions.clips,
    kind: kinds.clips,
    product_id: goods.coffee,
    reward_cents: 0,
    title: '云南小粒咖啡视频切片',
    feedback_requirements: '用选好的文案和素材剪辑一段视频，发布后上传成片。',
  })
}

story(() => {
  seedGoods()
  seedVideos()
  seedMaterials()
  seedTasks()
})

// This runs apart from seedTasks and can't see its merchant_id, so it looks the promoter up again
// by phone.
happened('25d', () =>
  publishPromotion({
    ...terms,
    merchant_id: userByPhone(promoter)!.id,
    id: promotions.towel,
    kind: kinds.source,
    product_id: goods.towel,
    reward_cents: 0,
    title: '长绒棉毛巾原始素材',
    lasts: '50d',
    feedback_requirements: '收到样品后，拍摄3张以上实拍图，画面里要看得清毛圈。',
  }),
)
