/*
 * Fills the science pages with one recommended product and three articles. The story inserts the
 * product first, then completes each article with the author and the medical notice that all of
 * them share. Ages are worked out from the present when the module loads, so the newest article is
 * two hours old at that moment.
 */
import { before } from '../core/clock'
import { db } from '../core/database'
import { face } from './people'
import { story } from './story'

/**
 * Exported so that other modules can name these two records. The remaining articles have their ids
 * written out in the list.
 */
export const science = { article: '1780000000000070001', goods: '1780000000000071001' }
/**
 * Differs from the photo in samples, which adds '-original.jpg' to the name.
 */
const photo = (name: string) => `/files/upFiles/static/images/samples/${name}.png`

const articles = [
  {
    id: science.article,
    create_time: before('2h'),
    article_title: '肠道养护：早餐后的一杯，喝对了吗？',
    list_display_images: photo('tea'),
    author_and_source: '营养师 何静',
    is_it_reposting: 0,
    earlier_likes: 126,
    earlier_forwards: 38,
    earlier_views: 1204,
    text_content: `<p style="width: 900px">益生菌怕热也怕酸。饭后半小时、用不超过40℃的温水冲开，到达肠道的才多。</p>
      <p><img src="/upFiles/static/images/samples/tea.png" style="width: 800px"></p>
      <p>坚持两周再看变化：排便是否规律，饭后是否还胀气。如果正在服用抗生素，请间隔两小时以上。</p>`,
  },
  {
    id: '1780000000000070002',
    create_time: before('6d'),
    article_title: '空腹能喝咖啡吗？三种人要当心',
    list_display_images: photo('coffee'),
    author_and_source: '',
    is_it_reposting: 1,
    earlier_likes: 89,
    earlier_forwards: 21,
    earlier_views: 876,
    text_content: '<p>多数人空腹喝一杯没有问题。胃酸过多、容易心慌和正在补铁的人，最好等到饭后。</p>',
  },
  {
    id: '1780000000000070003',
    create_time: before('20d'),
    article_title: '蛋白粉什么时候喝最好',
    list_display_images: '',
    author_and_source: 'Tarvo健康',
    is_it_reposting: 0,
    earlier_likes: 57,
    earlier_forwards: 9,
    earlier_views: 530,
    text_content: '<p>运动后一小时内，或者当作下午的加餐。晚饭已经吃饱，就不用再加一杯了。</p>',
  },
]

story(() => {
  // Prices are text in this table and the specifications one JSON string. The second one, at
  // 168.00, is marked as the default, so taking the first by position would give 98.00.
  db.insert('recommended_goods', {
    id: science.goods,
    goods_name: '益生菌固体饮料 2g×30条',
    image: [photo('tea'), photo('gift')].join(),
    product_advantages: '冷链发货,无蔗糖',
    product_protection: '7天无理由,破损包赔',
    is_it_free_shipping: 0,
    received_price: '129.00',
    goods_spec_list: JSON.stringify([
      { retail_price: '98.00', is_it_default_spec: 0 },
      { retail_price: '168.00', is_it_default_spec: 1 },
    ]),
  })
  for (const article of articles) {
    const statement = '本文仅供科普参考，不能代替医生的诊断和治疗。'
    const author = {
      author: '何静',
      author_profile_picture: face('hejing'),
      share_pictures: article.list_display_images,
    }
    // The article is spread last, so an entry that brought its own author or statement would keep
    // it.
    db.insert('science_articles', { ...author, statement, ...article })
  }
})
